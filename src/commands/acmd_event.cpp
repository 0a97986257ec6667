#include "commands/acmd_event.h"

const char* acmd_event_name(int code) {
#define NAME(event) \
    case event: return #event;
    switch (code) {
        NAME(FNK_EVENT_NONE)
        NAME(FNK_EVENT_DOWN1)
        NAME(FNK_EVENT_DOWN2)
        NAME(FNK_EVENT_DRAG1)
        NAME(FNK_EVENT_DRAG2)
        NAME(FNK_EVENT_UP1)
        NAME(FNK_EVENT_UP2)
        NAME(FNK_EVENT_CLICK1)
        NAME(FNK_EVENT_CLICK2)
        NAME(FNK_EVENT_EXPOSE)
        NAME(FNK_EVENT_CANCEL)
        NAME(FNK_EVENT_SELECT)
        NAME(FNK_EVENT_EXTEND)
        NAME(FNK_EVENT_TOGGLE)
        NAME(FNK_EVENT_QUERYMOVE)
        NAME(FNK_EVENT_MULTISELECT)
        NAME(FNK_EVENT_QUERYRESIZE)
        NAME(FNK_EVENT_MULTIEXTEND)
        NAME(FNK_EVENT_QUERYROTATE)
        NAME(FNK_EVENT_MULTITOGGLE)
        NAME(FNK_EVENT_ACTIVATE)
        NAME(FNK_EVENT_STARTMOVE)
        NAME(FNK_EVENT_INMOVE)
        NAME(FNK_EVENT_MOVE)
        NAME(FNK_EVENT_STARTRESIZE)
        NAME(FNK_EVENT_INRESIZE)
        NAME(FNK_EVENT_RESIZE)
        NAME(FNK_EVENT_STARTROTATE)
        NAME(FNK_EVENT_INROTATE)
        NAME(FNK_EVENT_ROTATE)
        NAME(FNK_EVENT_POLYEND)
        NAME(FNK_EVENT_HIDE)
        NAME(FNK_EVENT_SHOW)
    }
#undef NAME
    return "UNKNOWN";
}

acmd_event_t::acmd_event_t(const fnk_event_t& event)
    : type(event.type),
      workarea(event.workarea ? event.workarea : ""),
      world(event.world ? event.world : ""),
      object(event.object),
      delta(event.delta),
      button(event.button),
      keys(event.keys) {
    if (event.count > 0 && event.x && event.y) {
        x.assign(event.x, event.x + event.count);
        y.assign(event.y, event.y + event.count);
    }
}

fnk_event_t acmd_event_t::Get() {
    return {type, workarea.c_str(), world.c_str(), object, static_cast<int>(x.size()), delta, button, keys, x.data(), y.data()};
}
