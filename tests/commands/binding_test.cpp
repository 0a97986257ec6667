/*
 * Checks the table that binds callback names to handlers: each name leads to its own handler, no
 * name occurs twice, and certain rows keep their place. A second test asks a running System which
 * callbacks its descriptions name without a table binding them.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cctype>
#include <set>
#include <string>

#include "fenestra/binding.h"
#include "fenestra/check.h"
#include "support/system.h"

TEST(BindingTable, HoldsEveryCallbackOnceInItsOrder) {
    std::set<std::string> names;
    size_t rows = 0;
    for (; da_userfunc[rows].name; ++rows) {
        std::string name = da_userfunc[rows].name;
        EXPECT_EQ(da_findcallback(name.c_str()), da_userfunc[rows].handler) << name;
        // Names that differ only in case count as the same. The unsigned char matters, as tolower
        // is undefined for negative values.
        std::ranges::transform(name, name.begin(), [](unsigned char c) { return std::tolower(c); });
        EXPECT_TRUE(names.insert(name).second) << name << " stands twice";
    }
    EXPECT_EQ(rows, 2318u) << "a name was lost that others know";
    EXPECT_EQ(da_userfunc[rows].handler, nullptr);

    const auto place = [&](const char* name) {
        // A name that is not found gives the number of rows, one past the last index.
        return std::find_if(da_userfunc, da_userfunc + rows, [&](const auto& row) { return std::string(name) == row.name; }) - da_userfunc;
    };
    EXPECT_EQ(place("applShowMacroCodeCB"), 0);
    EXPECT_LT(place("acmd_create_context"), place("acmd_create_column"));
    EXPECT_EQ(place("diaDummyActivateACB") + 1, ptrdiff_t(rows));
}

TEST(BindingTable, BindsWhatTheDescriptionsCall) {
    System system;
    std::string missing;
    for (const std::string& line : fenestra::FindUnknownToSystem())
        if (line.find("no table binds") != std::string::npos) missing += line + '\n';
    EXPECT_EQ(missing, "");
}
