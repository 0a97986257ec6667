/*
 * Runs import and export macros for the tests and turns the resulting model into text that can be
 * compared. Parameters reach a macro as strings, while the exchanged files pass through the
 * project directory: an import writes its text to in.txt, an export is read back from out.txt. All
 * this works on the current model, so a test opens its model first.
 */
#pragma once

// What the tests of exchange formats share.

#include <gtest/gtest.h>

#include "base/model_library.h"
#include "components/commands/component_creation.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

using Parameters_t = std::vector<std::pair<const char*, std::string>>;

// The attributes are the macro's input and so are set before it is created; the commit follows
// once the macro has made its changes.
inline void run(int macro, const Parameters_t& parameters) {
    for (const auto& [name, value] : parameters) ucmdAddMacroAttributeString(name, value.c_str());
    ucmdCreateMacro(macro);
    models().CommitChanges();
}

inline std::string path(const std::string& name) { return db_get_project_directory_name() + "/" + name; }

inline std::string exportSelected(int macro, const char* fileParameter, Parameters_t parameters) {
    parameters.emplace_back(fileParameter, "out.txt");
    run(macro, parameters);
    // A file that cannot be loaded gives an empty string, so the failure shows in what the caller
    // expects of the text.
    return tools::LoadFile(path("out.txt")).value_or("");
}

inline std::string exportAll(int macro, const char* fileParameter, const Parameters_t& parameters) {
    // Clears what an earlier step selected, so that the selection holds just the parts.
    selt_unselect_all();
    selt_select_all_parts();
    return exportSelected(macro, fileParameter, parameters);
}

inline void import(int macro, const char* fileParameter, const std::string& text, Parameters_t parameters) {
    // A failed ASSERT_TRUE leaves this function but not the test that called it; it also needs the
    // return type void.
    ASSERT_TRUE(tools::SaveFile(path("in.txt"), text));
    parameters.emplace_back(fileParameter, "in.txt");
    run(macro, parameters);
}

struct Arc_s {  // an IPE200, whose chords may lie otherwise
    geometry::Extrema_c box;
    double volume = 0;
};
// The volume of each part, its box with all its cuts, and the direction of its height
inline std::vector<std::string> shapes(Arc_s& arc) {
    std::vector<std::string> found;
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
        db_part_s part;
        models().ReadObjectRecord(id, DB_PART, part);
        geometry::Extrema_c box;
        models().GetExtrema(id, 0, box);
        // Goes out through arc and not into the list; of several IPE200 the last one read remains.
        if (part.profile == "IPE200") {
            arc = {box, models().GetMass(id).volume / 1000};
            continue;
        }
        Vector_c p[3];
        models().GetCoordinateSystem(id, p);
        std::string line = part.profile + tools::FormatText(" %.0f", models().GetMass(id).volume / 1000);
        const Vector_c y = part.kind % 10 == 2 ? Vector_c() : (p[2] - p[0]).GetNormal();
        // The 1e-3 added below keeps noise around zero from printing as -0.0: -0.0004 becomes
        // 0.0006 and prints as 0.0.
        for (const Vector_c& v : {box.min, box.max, y * 100})
            line += tools::FormatText(" (%.1f %.1f %.1f)", v.x + 1e-3, v.y + 1e-3, v.z + 1e-3);
        found.push_back(line);
    }
    std::ranges::sort(found);
    return found;
}

inline db_part_s part(const char* profile) {
    db_part_s part;
    part.name = "PART";
    part.profile = profile;
    part.material = "S235JR";
    part.group = "3";
    return part;
}

inline void makeBeams() {  // on every side of their lines, turned and slanting
    for (const int turn : {0, 1, 2, 3}) {
        db_part_s beam = part("UPN200");
        // The remainders vary the placement: turn 1 starts with 1, 1, 2 and turn 3 with 0, 3, 1.
        // Lines start 1000 apart in y, so no two beams share a box.
        beam.place = {turn % 3, turn, (turn + 1) % 3, 12, turn == 3 ? 30.0 : 0.0, -7, {25, 3, 4}, {-15, 3, 4}};
        models().CreateBeam(beam, {100, turn * 1000.0, 50}, {3100, turn * 1000.0 + 700, 1250});
    }
    models().CommitChanges();
}
