#pragma once

// The table of NC file settings as one text, in which the dialog's own settings keep it: XML with an element for each row.

#include <cstdint>
#include <string>
#include <vector>

struct dia_nc_file_settings_table_t {
    int32_t create = 0;  // NC files are made with these settings
    int32_t pop_marks = 0, scribing = 0;
    int32_t both_marks = 0;  // both of them are on; not stored
    char settings_name[64] = "";
};
using ncSettingsRows_t = std::vector<dia_nc_file_settings_table_t>;

class ncSettingsName_ci {
public:
    bool MakeText(const std::string& name, const ncSettingsRows_t&);  // the name stands in each element; without one its row is not read
    const std::string& GetText() const { return text; }
    bool ParseText(const std::string&);  // false: empty. A text that is no XML gives no rows
    const ncSettingsRows_t& GetRows() const { return rows; }

private:
    std::string text;
    ncSettingsRows_t rows;
};
