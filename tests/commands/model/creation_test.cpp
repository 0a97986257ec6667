#include <gtest/gtest.h>

#include <string>

#include "commands/acmd_command_stack.h"
#include "corpa/model/model.h"
#include "corpa/records/crud.h"
#include "dialogs/parts/part_attributes.h"
#include "fenestra/commands.h"
#include "fenestra/drive.h"
#include "fundora/text.h"
#include "plana/drawings.h"
#include "shell/views/application_view.h"
#include "shell/views/view_table.h"
#include "shell/windows/application_window.h"
#include "support/system.h"
#include "view/world/view_worlds.h"

// The user starts a command, picks, and finds the new object in the model.

namespace drive = fenestra::drive;

namespace {

constexpr int escape = 27, space = 32, enter = 13;

model::Model_i& library() { return *model::Model_i::Get(); }

template <class Record_t>
Record_t read(int id) {
    Record_t record;
    record.id = id;
    const std::unique_ptr<productmodel::DbStructCrud_i> records(productmodel::CrudObject_c::CreateDbStructCrud());
    EXPECT_TRUE(records->Read(record)) << id;
    return record;
}

Ids_t all(int type) { return productmodel::Structural().ObjectIds(type); }

class Creation : public testing::Test {
protected:
    Creation() {
        system.NewModel();
        EXPECT_EQ(applCreateModelView(1), 1);
        drawings::Drawings_i::Get()->DispatchEvents();
        applView_t row;
        EXPECT_TRUE(applGetViewRecord(row, 1));
        row.view_type = row.projection = 0;  // drawn by the 2-D kit, from above
        row.display_system = row.view_system;
        EXPECT_TRUE(library().UpdateView(row) && wrld_open_view_window(1, 1));
        drawings::Drawings_i::Get()->DispatchEvents();
        view = applGetViewFirstWindowName(1);
    }
    ~Creation() override {
        das_sendmessage("INTERRUPT");
        acmd_forget_last_pick_point();
    }

    // "3000,4000" clicks there, "finish" ends a list of picks.
    void Do(const std::string& command, const std::string& parameter, std::string_view steps) {
        ASSERT_EQ(das_startcommand(command.c_str(), parameter.c_str()), 0) << command;
        while (!steps.empty()) {
            const std::string step(steps.substr(0, steps.find(' ')));
            steps.remove_prefix(std::min(steps.size(), step.size() + 1));
            if (step == "finish")
                drive::Key(space, true);
            else
                EXPECT_TRUE(drive::Click(view, std::atof(step.c_str()), std::atof(step.c_str() + step.find(',') + 1)));
        }
        das_sendmessage("INTERRUPT");
    }

    System system;
    std::string view;
};

std::string describe(int part) {  // "COLUMN HE400A S235JR 1: 3000,4000,-1000 3000,4000,1000"
    const db_part_s record = read<db_part_s>(part);
    std::string text = record.name + ' ' + record.profile + ' ' + record.material + ' ' + record.group + ':';
    for (const Vector_c& p : library().GetAxisPoints(part)) text += tools::FormatText(" %g,%g,%g", p.x, p.y, p.z);
    return text;
}

}  // namespace

TEST_F(Creation, ColumnByAPick) {
    ASSERT_TRUE(drive::RunAction("CreateColumn"));
    EXPECT_TRUE(drive::Click(view, 3000, 4000));
    ASSERT_EQ(all(DB_PART).size(), 1u);
    EXPECT_EQ(describe(all(DB_PART)[0]), "COLUMN HE400A S235JR 1: 3000,4000,-1000 3000,4000,1000");

    drive::Key(escape, true);
    EXPECT_EQ(acmd_get_context_depth(), 0);
    drive::Key(enter, true);
    EXPECT_STREQ(acmd_stack_get_command_name(), "ail_create_column") << "the last command, once more";
    EXPECT_TRUE(drive::Click(view, 9000, 4000));
    EXPECT_EQ(all(DB_PART).size(), 2u);
    system.Run("acmd_undo");
    EXPECT_EQ(all(DB_PART).size(), 1u);
}
