#pragma once

// The records of a BUS file: "code/field,field,…", by their codes.

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "exchange/api/text_fields.h"

class busFields_c {  // of one record; those that are blank or behind its end are absent
public:
    explicit busFields_c(std::vector<std::string> fields) : fields(std::move(fields)) {}

    size_t Count() const { return fields.size(); }
    std::string Text(size_t i) const { return i < fields.size() ? fields[i] : std::string(); }
    std::optional<int> Integer(size_t i) const { return Read<int>(i); }
    std::optional<double> Number(size_t i) const { return Read<double>(i); }

private:
    template <class T>
    std::optional<T> Read(size_t i) const {  // a word counts as 0
        if (Text(i).empty()) return std::nullopt;
        std::string_view text = fields[i];
        return TakeNumber<T>(text).value_or(0);
    }
    std::vector<std::string> fields;
};

class busFile_c {
public:
    explicit busFile_c(std::string_view content);

    // The next record with this code that was not taken yet. `repeats`: 600*3 stands for 600,600,600.
    std::optional<busFields_c> Take(const std::string& code, bool repeats);

private:
    struct Records_s {
        std::vector<std::string> texts{};
        size_t taken = 0;
    };
    std::map<std::string, Records_s> records;
    char separator = ' ';
};
