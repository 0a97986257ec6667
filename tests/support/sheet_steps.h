/*
 * Drives part modelling and drawing creation through script lines, then reads the results straight
 * from the model store and the drawing database. A test sets a profile, models its parts with its
 * own steps, and compares the text that Dimensions returns.
 */
#pragma once

#include <algorithm>
#include <cmath>
#include <sstream>
#include <string>
#include <vector>

#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "plana/dimension_line.h"
#include "plana/drawings.h"
#include "plana/records/objects.h"
#include "support/steps.h"

// Steps that model parts and read what their drawings tell
class SheetSteps : public Steps {
protected:
    static void UseProfile(const std::string& name, int camber = 0) {
        Play("action PartProperties\nset part_attrib profile " + name + "\nset part_attrib Cambering " + std::to_string(camber) +
             "\npush part_attrib ok");
    }
    // The first part whose profile begins with the text, so "HEA" also finds a HEA300; 0 when
    // there is none.
    static int Find(const std::string& profile) {
        for (const int id : productmodel::Structural().ObjectIds(DB_PART))
            if (model::store::Db().Get<db_part_s>(id)->profile.starts_with(profile)) return id;
        return 0;
    }
    // Numbers the model before it makes the drawings, then opens the given row of the list, so
    // that the dimensions read below are those of the open drawing.
    static std::string Dimensions(const std::string& drawings, int row = 1) {  // of one in the list, ascending
        Play("action NumberModified\naction SelectAll\naction " + drawings +
             "\naction DrawingList\nactivate Drawing_selection dia_draw_select_list " + std::to_string(row));
        drawings::Drawings_i& all = *drawings::Drawings_i::Get();
        std::vector<long> lengths;
        for (const int id : all.GetObjectIds(GR_O_DIMENSION))
            if (drDimension_s one; all.ReadRecord(id, one)) lengths.push_back(std::lround(10 * drToldLength(one)));
        std::ranges::sort(lengths);
        std::ostringstream text;
        for (const long length : lengths) text << ' ' << length / 10.0;
        // A blank stands on both sides of each number, so a search for " 300 " doesn't hit 1300.
        return text.str() + ' ';
    }
};
