#pragma once

// What the drawing library asks of the system.

#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "commands/kit/fenestra_interface.h"
#include "drawings/selection/ui_selector.h"
#include "plana/callbacks.h"
#include "shell/views/appl_view.h"
#include "view/world/current_world.h"

class DrawingsCB_c final : public drawings::DrawingsCB_i {
    using Text_t = const std::string&;

public:
    std::string GetLabelString(const char* key) override { return kit_das_getstring(key); }
    std::string GetText(Text_t group, Text_t key) override { return msgGetText(group, key); }
    void ShowByMode(Text_t group, Text_t key, int mode) override { msgShowByMode(group, key, mode); }
    void ShowMessageDialog(Text_t group, Text_t key) override { msgShowMessageDialog(group, key); }

    int DispatchViewMessage(int code, int origin, int object, int view, void* data) override {
        return applDispatchViewMessage(code, origin, object, view, data);
    }
    int GetCurrentWorld() override { return wrld_get_current_world(); }
    int SetCurrentWorld(int world) override { return wrld_set_current_world(world); }
    grseUISelector_c* GetUISelector() override { return grseUISelector_ci::Instance(); }
};
