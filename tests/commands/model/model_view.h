/*
 * Gives the tests of model commands a common ground: a running system with a new model, the name
 * of its first view, and helpers that turn short texts into clicks and keys. Do runs one command
 * from start to INTERRUPT, while tests that look at a command midway start it themselves and call
 * Pick. The destructor ends what still runs and forgets the last pick, so neither reaches the next
 * test.
 */
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <memory>
#include <string>
#include <string_view>

#include "commands/acmd_command_stack.h"
#include "corpa/model/model.h"
#include "corpa/records/crud.h"
#include "fenestra/commands.h"
#include "fenestra/drive.h"
#include "plana/drawings.h"
#include "support/system.h"
#include "view/table/application_view.h"
#include "view/table/application_window.h"
#include "view/table/view_table.h"
#include "view/world/view_worlds.h"

// A new model, seen from above in its standard view, in which commands are given their picks.
class ModelView : public testing::Test {
protected:
    ModelView() { system.NewModel(); }
    ~ModelView() override {
        das_sendmessage("INTERRUPT");
        acmd_forget_last_pick_point();
    }

    void OpenView() { EXPECT_EQ(wrld_open_view_from_dialog(), 1); }

    // "3000,4000" clicks there, "3000,4000+" with the second button; "finish" ends a list of picks.
    void Pick(std::string_view steps) {
        while (!steps.empty()) {
            const std::string step(steps.substr(0, steps.find(' ')));
            // After the last step no blank is left to skip; min keeps the cut within the text.
            steps.remove_prefix(std::min(steps.size(), step.size() + 1));
            // atof stops at the first character that is no number, so a trailing + does no harm.
            // For "finish" npos + 1 wraps to 0 and both values are an unused 0.
            const double x = std::atof(step.c_str()), y = std::atof(step.c_str() + step.find(',') + 1);
            if (step == "finish")
                fenestra::drive::Key(' ', true);
            else
                EXPECT_TRUE(fenestra::drive::Click(view, x, y, step.ends_with('+') ? 2 : 1)) << step;
        }
    }
    void Do(const std::string& command, const std::string& parameter, std::string_view steps) {
        // A failed start leaves only this method, and the calling test goes on.
        ASSERT_EQ(das_startcommand(command.c_str(), parameter.c_str()), 0) << command;
        Pick(steps);
        das_sendmessage("INTERRUPT");
    }

    static model::Model_i& library() { return *model::Model_i::Get(); }
    static Ids_t all(int type) { return productmodel::Structural().ObjectIds(type); }
    template <class Record_t>
    static Record_t read(int id) {
        Record_t record;
        record.id = id;
        const std::unique_ptr<productmodel::DbStructCrud_i> records(productmodel::CrudObject_c::CreateDbStructCrud());
        EXPECT_TRUE(records->Read(record)) << id;
        return record;
    }

    System system;
    // Stands after system, because members are initialised in this order and the window needs a
    // running system.
    std::string view = applGetViewFirstWindowName(1);
};
