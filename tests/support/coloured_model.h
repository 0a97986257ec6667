/*
 * Builds the pieces of an object representation for tests: a rule that picks parts by name, a
 * group file that holds such rules, and a table row that gives a group its colour and
 * transparency.
 */
#pragma once

#include "fundora/text.h"
#include "groups/object_group_files.h"
#include "groups/representation/representation_rows.h"

// For tests of object representations.

inline void saveColourGroup(const std::string& name, const ObjectGroupRules_t& rules) {
    WriteObjectGroupFile(GetObjectGroupSavePath(name, ".PObjGrp"), rules);
}

// One condition on its own: partsNamed("B1") gives category co_part with proNAME == B1.
inline ObjectGroupRule_s partsNamed(const std::string& name) {
    return {.category = "co_part",
            .property = "proNAME",
            .propertyText = "albl_Name",
            .condition = "==",
            .conditionText = "albl_Equals",
            .value = name};
}

inline dia_object_representation_table_t colourRow(const char* group, int colour, int transparency = 10) {
    dia_object_representation_table_t row{.transparency = transparency};
    tools::CopyUtf8(row.group, group);
    row.SetColour(colour);
    return row;
}
