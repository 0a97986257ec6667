/*
 * Passes mouse, size and pointer events of kit interactors to plain callback functions of the view
 * code, and forwards settings to the interactor named by context and number. One handler object
 * for each interactor holds the callbacks; it is made on first use, kept in a map and registered
 * with the interactor for as long as both live. Most events reach the handler through its virtual
 * methods, but the rectangle and change events come through two free relay functions, which look
 * the handler up again by its numbers. Settings need no handler: they look up the parameter
 * interface afresh on each call.
 */
#include "view/kit/dzx_interactor.h"

#include <algorithm>
#include <map>
#include <memory>

#include "view/kit/dzx_access.h"

// The interactor keeps the address of this object, so it must not be copied or moved; the map
// holds it by pointer for that reason. Whichever of the two goes first tells the other: the
// destructor removes the handler, and OnDetach clears the link.
class CDxInteractorEventHandler final : public IDxInteractorParameterInterface::IDxEventHandler {
public:
    explicit CDxInteractorEventHandler(IDxInteractorParameterInterface& of) : interactor(&of) { interactor->AddHandler(this); }
    ~CDxInteractorEventHandler() override {
        // Null after OnDetach, when there is no interactor left to be removed from.
        if (interactor) interactor->RemoveHandler(this);
    }

    // A null slot means that nobody listens, and the event is then dropped. The slots are public
    // so that setCallback can fill them through a member pointer.
    dzxButtonCallback_t *buttonDown = nullptr, *buttonUp = nullptr, *doubleClick = nullptr;
    dzxWheelCallback_t* wheel = nullptr;
    dzxMotionCallback_t* motion = nullptr;
    dzxCrossingCallback_t *enter = nullptr, *leave = nullptr;
    dzxResizeCallback_t* resize = nullptr;
    dzxRectangleCallback_t* rectangle = nullptr;
    dzxChangeCallback_t* change = nullptr;

private:
    template <class Callback, class... Arguments>
    static int tell(Callback* callback, Arguments... arguments) {
        // The result of the callback is dropped and the kit gets 0 whatever the view code returns.
        if (callback) callback(arguments...);
        return 0;
    }
    // The kit counts buttons from 0 and the view code from 1, so 0, 1 and 2 become 1, 2 and 3. A
    // button outside that range, such as 3, is swallowed without a call.
    static int tellButton(dzxButtonCallback_t* callback, int context, int window, int view, int button) {
        return button >= 0 && button <= 2 ? tell(callback, context, window, view, button + 1) : 0;
    }

    int OnButtonDown(int context, int window, int view, int button) override {
        return tellButton(buttonDown, context, window, view, button);
    }
    int OnButtonUp(int context, int window, int view, int button) override { return tellButton(buttonUp, context, window, view, button); }
    int OnDoubleClick(int context, int window, int view, int button) override {
        return tellButton(doubleClick, context, window, view, button);
    }
    int OnWheel(int context, int window, int view, int steps) override { return tell(wheel, context, window, view, steps); }
    // The last two numbers have no place in the callback type and are left out.
    int OnMotion(int context, int window, int view, int x, int y, int, int) override { return tell(motion, context, window, view, x, y); }
    int OnEnter(int context, int window, int view) override { return tell(enter, context, window, view); }
    int OnLeave(int context, int window, int view) override { return tell(leave, context, window, view); }
    int OnResize(int context, int window, int view, int width, int height, int kind) override {
        return tell(resize, context, window, view, width, height, kind);
    }
    int OnKeyDown(int, int, int, int) override { return 0; }  // the view code takes its keys from the dialog kit
    int OnKeyUp(int, int, int, int) override { return 0; }
    // Must stay in step with the destructor: without it, dropping the handler later would call
    // into an interactor that is gone.
    void OnDetach() override { interactor = nullptr; }

    IDxInteractorParameterInterface* interactor;
};

namespace {

using Handler_t = CDxInteractorEventHandler;
using Parameters_t = IDxInteractorParameterInterface;

// Position is our number less one, value is the number of the kit. The first seven agree; then our
// 8 is 11 in the kit, 9 is 12, 10 is 9 and 11 is 10. Both directions read this one table, so a new
// entry serves setting and getting alike.
constexpr std::array kitNavigations{1, 2, 3, 4, 5, 6, 7, 11, 12, 9, 10};  // of our types, from 1

// An entry stays until one of the drop functions erases it, which also destroys the handler and
// with it the registration.
std::map<std::pair<int, int>, std::unique_ptr<Handler_t>> handlers;  // by context and interactor

Parameters_t* find(int context, int interactor) { return dzx::Ask(dzx_getinteractor(context, interactor), dzx::interactorParameters); }

// Arguments are taken by value; results come back through the pointers among them. The lookup is
// done each time, so no interface pointer is kept from one call to the next.
template <class Operation, class... Arguments>
int call(int context, int interactor, Operation operation, Arguments... arguments) {
    return dzx::Call(find(context, interactor), DZ_ERROR_INTERACTOR, operation, arguments...);
}

// Null when there is no such interactor or it lacks the parameter interface. Otherwise this makes
// the handler if there is none yet, so even a mere query can register one.
Handler_t* handlerOf(int context, int interactor) {
    Handler_t* handler = nullptr;
    dzx_interactorgeteventhandler(context, interactor, &handler);
    return handler;
}

// The slot says which callback to set, so one function serves all types of callback. A null
// callback switches the event off but leaves the handler registered.
template <class Callback>
int setCallback(int context, int interactor, Callback* Handler_t::*slot, Callback* callback) {
    Handler_t* handler = handlerOf(context, interactor);
    if (!handler) return DZ_ERROR_FAILED;
    handler->*slot = callback;
    return DZ_ERROR_OK;
}

// The callback gets pointers into the rectangle itself and may change it. The corners are put in
// order only afterwards, so that its changes are covered too: left 50 and right 20 leave here as
// 20 and 50. This happens even when no callback is set.
int relayRectangle(int context, int interactor, int view, DxRectangle_s* r) {
    if (const Handler_t* handler = handlerOf(context, interactor); handler && handler->rectangle)
        handler->rectangle(context, interactor, view, &r->left, &r->top, &r->right, &r->bottom);
    if (r->left > r->right) std::swap(r->left, r->right);
    if (r->top > r->bottom) std::swap(r->top, r->bottom);
    return 0;
}

int relayChange(int context, int interactor) {
    if (const Handler_t* handler = handlerOf(context, interactor); handler && handler->change) handler->change(context, interactor);
    return 0;
}

}  // namespace

int dzx_interactorgeteventhandler(int context, int interactor, CDxInteractorEventHandler** handler) {
    *handler = nullptr;
    // Two separate failures: no interactor at all, and one that does not offer the parameter
    // interface. The handler stays null in both.
    if (!dzx_getinteractor(context, interactor)) return DZ_ERROR_NO_CONTEXT;
    Parameters_t* parameters = find(context, interactor);
    if (!parameters) return DZ_ERROR_NO_WINDOW;
    // Looking up with brackets adds an empty entry when there is none, and the next line fills it.
    // The reference stays good meanwhile, since a map does not move its elements.
    auto& known = handlers[{context, interactor}];
    if (!known) known = std::make_unique<Handler_t>(*parameters);
    *handler = known.get();
    return DZ_ERROR_OK;
}

// Goes through the destructor of the handler, so the interactor must still exist or have called
// OnDetach before.
void dzx_dropinteractorhandler(int context, int interactor) { handlers.erase({context, interactor}); }

void dzx_dropinteractorhandlers() { handlers.clear(); }

int dzx_interactorgetpointer(int context, int interactor, int* window, int* x, int* y, int* width, int* height) {
    *window = 0;
    // Only the window is cleared beforehand. Position and size count only when the result is good.
    return call(context, interactor, &Parameters_t::GetPointer, window, x, y, width, height);
}

int dzx_interactorgetpointerray(int context, int interactor, int* window, DxPoint_s* on, DxPoint_s* direction) {
    *window = 0;
    return call(context, interactor, &Parameters_t::GetPointerRay, window, on, direction);
}

int dzx_interactorsetmode(int context, int interactor, int mode) { return call(context, interactor, &Parameters_t::SetMode, mode); }

int dzx_interactorsetcentre(int context, int interactor, DxPoint_s point) {
    return call(context, interactor, &Parameters_t::SetCentre, point);
}

int dzx_interactorgetcentre(int context, int interactor, DxPoint_s* point) {
    *point = {};
    return call(context, interactor, &Parameters_t::GetCentre, point);
}

int dzx_interactorsetdistancea(int context, int interactor, double value) {
    return call(context, interactor, &Parameters_t::SetDistanceA, value);
}

int dzx_interactorsetdistanceb(int context, int interactor, double value) {
    return call(context, interactor, &Parameters_t::SetDistanceB, value);
}

int dzx_interactorsetstep(int context, int interactor, double value) { return call(context, interactor, &Parameters_t::SetStep, value); }

int dzx_interactorgetstep(int context, int interactor, double* value) {
    *value = 0;
    return call(context, interactor, &Parameters_t::GetStep, value);
}

int dzx_interactorsetnavigation(int context, int interactor, int navigation) {
    // Checked before the table is read: 0 would index before its start and 12 past its end.
    if (navigation < 1 || navigation > int(kitNavigations.size())) return DZ_ERROR_FAILED;
    return call(context, interactor, &Parameters_t::SetNavigation, kitNavigations[navigation - 1]);
}

int dzx_interactorgetnavigation(int context, int interactor, int* navigation) {
    int ofKit = *navigation = 0;
    // Relies on success being zero. On failure the result is left at the 0 set above, which is no
    // valid pointer number.
    if (const int failure = call(context, interactor, &Parameters_t::GetNavigation, &ofKit)) return failure;
    const auto found = std::ranges::find(kitNavigations, ofKit);
    // The kit may report a pointer that the table lacks, for example 8; it has no number of ours,
    // so this is a failure and not a guess.
    if (found == kitNavigations.end()) return DZ_ERROR_FAILED;
    *navigation = int(found - kitNavigations.begin()) + 1;
    return DZ_ERROR_OK;
}

int dzx_interactorsetguidelines(int context, int interactor, DxSpan<const dzxSegment_s> segments) {
    // The count is of segments although the data are points. The list made by ToPoints lives until
    // the end of this statement, long enough for the call but no longer.
    return call(context, interactor, &Parameters_t::SetGuideLines, int(segments.size()), dzx::ToPoints(segments).data());
}

int dzx_interactorsetcursorwidth(int context, int interactor, int width) {
    return call(context, interactor, &Parameters_t::SetCursorWidth, width == 2 || width == 4 ? width : 1);
}

// The three button setters differ only in the slot: the number in the name is the kind of event,
// not which button was pressed. That comes as an argument of the callback.
int dzx_interactorsetbutton1callback(int context, int interactor, dzxButtonCallback_t* callback) {
    return setCallback(context, interactor, &Handler_t::buttonDown, callback);
}

int dzx_interactorsetbutton2callback(int context, int interactor, dzxButtonCallback_t* callback) {
    return setCallback(context, interactor, &Handler_t::buttonUp, callback);
}

int dzx_interactorsetbutton3callback(int context, int interactor, dzxButtonCallback_t* callback) {
    return setCallback(context, interactor, &Handler_t::doubleClick, callback);
}

int dzx_interactorsetwheelcallback(int context, int interactor, dzxWheelCallback_t* callback) {
    return setCallback(context, interactor, &Handler_t::wheel, callback);
}

int dzx_interactorsetmotioncallback(int context, int interactor, dzxMotionCallback_t* callback) {
    return setCallback(context, interactor, &Handler_t::motion, callback);
}

int dzx_interactorsetentercallback(int context, int interactor, dzxCrossingCallback_t* callback) {
    return setCallback(context, interactor, &Handler_t::enter, callback);
}

int dzx_interactorsetleavecallback(int context, int interactor, dzxCrossingCallback_t* callback) {
    return setCallback(context, interactor, &Handler_t::leave, callback);
}

int dzx_interactorsetresizecallback(int context, int interactor, dzxResizeCallback_t* callback) {
    return setCallback(context, interactor, &Handler_t::resize, callback);
}

int dzx_interactorsetrectanglecallback(int context, int interactor, dzxRectangleCallback_t* callback) {
    // The slot comes first, so the relay is not installed when there is no handler to serve it.
    // The relay stays in place when the callback is set to null later.
    if (const int failure = setCallback(context, interactor, &Handler_t::rectangle, callback)) return failure;
    return call(context, interactor, &Parameters_t::SetRectangleCallback, relayRectangle);
}

int dzx_interactorsetchangecallback(int context, int interactor, dzxChangeCallback_t* callback) {
    if (const int failure = setCallback(context, interactor, &Handler_t::change, callback)) return failure;
    // The relay is needed because this event does not come through the handler's virtual methods;
    // it finds the callback from the context and interactor numbers it is given.
    return call(context, interactor, &Parameters_t::SetChangeCallback, relayChange);
}
