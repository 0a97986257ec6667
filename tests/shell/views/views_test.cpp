#include <gtest/gtest.h>

#include <tuple>

#include "corpa/model/callbacks.h"
#include "corpa/model/model.h"
#include "fenestra/frames.h"
#include "fenestra/workareas.h"
#include "plana/callbacks.h"
#include "plana/drawings.h"
#include "shell/views/appl_view.h"
#include "shell/views/application_view.h"
#include "shell/views/model_views.h"
#include "shell/views/view_changes.h"
#include "shell/windows/application_window.h"
#include "support/system.h"
#include "tables/memora.h"
#include "view/world/view_worlds.h"

namespace {

struct ModelCallbacks_s : model::ModelCB_i {
    int ViewRowChanged(const applView_t* old, const applView_t* now, int mode, int event) override {
        return applViewTableTrigger(old, now, mode, event);
    }
    int WindowRowChanged(const db_applwindow_s* now, const db_applwindow_s* old) override { return applWindowRowChanged(now, old); }
};
struct DrawingsCallbacks_s : drawings::DrawingsCB_i {
    int DispatchViewMessage(int code, int origin, int object, int view, void* data) override {
        return applDispatchViewMessage(code, origin, object, view, data);
    }
};
void connect() {
    if (model::ModelCB_i::IsRegistered()) return;
    static ModelCallbacks_s model;
    static DrawingsCallbacks_s drawing;
    model::ModelCB_i::RegisterModelCB(&model);
    drawings::Register(drawing);
}

model::Model_i& models() { return *model::Model_i::Get(); }
void settle() { drawings::Drawings_i::Get()->DispatchEvents(); }

int openView(int view, const std::string& name) {  // with a window, as commands do it; its row
    EXPECT_EQ(applCreateModelView(view), view);
    settle();
    applView_t row;
    EXPECT_TRUE(applGetViewRecord(row, view));
    row.name = name;
    EXPECT_TRUE(models().UpdateView(row) && wrld_open_view_window(view, 1));
    settle();
    return row.id;
}

std::string shown() {  // "1 Plan, 3": open views with their names, as their windows tell
    std::string text;
    for (const int view : applGetOpenViewIds()) {
        const std::string window = applGetViewFirstWindowName(view);
        const std::string title = daw_getworkareastate(window.c_str()) == 3 ? daf_getframetitle(window.c_str()) : "no window";
        text += (text.empty() ? "" : ", ") + title;
    }
    return text;
}

}  // namespace

TEST(Views, FollowTheirRows) {
    System system;
    connect();
    system.NewModel();
    const int plan = openView(1, "Plan"), draft = openView(2, "(draft)");
    EXPECT_EQ(applCreateModelView(0), 3) << "the first free number";
    EXPECT_EQ(applCreateModelView(2), -2) << "this one is in use";
    settle();
    EXPECT_EQ(applGetOpenViewIds(), (std::vector{1, 2, 3}));
    applSyncViewWindows();
    EXPECT_EQ(shown(), "View 1 - Plan, View 2 - (draft)") << "a view without a window cannot stay";

    daf_setframelocation("View_01 window_1", 40, 50);
    daf_setframesize("View_01 window_1", 600, 400);
    models().CommitChanges();
    EXPECT_EQ(gr_delete_view(1), 1);
    EXPECT_EQ(gr_delete_view(2), 1);
    settle();
    EXPECT_EQ(shown(), "");
    applView_t row;
    ASSERT_TRUE(models().ReadView(plan, row)) << "a view with a name is kept";
    EXPECT_EQ(std::tuple(row.view_number, row.visibility, row.geometry), std::tuple(-plan, 0, "40 50 600 400"));
    EXPECT_FALSE(models().ReadView(draft, row));
    models().CommitChanges();

    EXPECT_EQ(dbv_undo(0), 0);
    settle();
    EXPECT_EQ(shown(), "View 1 - Plan, View 2 - (draft)") << "with their windows";
    EXPECT_EQ(dbv_undo(1), 0);
    settle();
    EXPECT_EQ(shown(), "");
}
