#pragma once

// Settings of the NC output: entries (.ncfs), header (.nch), pop marks (.ncp), scribing (.ncs). Text files of the attribute folders.

#include <map>
#include <string>
#include <vector>

#include "corpa/store/record.h"

class NcSettings_c {
public:
    using Value_t = model::store::Value_t;
    Value_t Get(const std::string& name) const;  // by the name of the dialog field; 0 when it was never set
    void Set(const std::string& name, const Value_t&);
    const std::vector<std::string>& Lines(const std::string& table) const;
    void SetLines(const std::string& table, std::vector<std::string>);
    const std::vector<std::string>& GetRules() const { return rules; }  // lines of one capital letter and what follows it, as they stand
    void SetRules(std::vector<std::string> lines) { rules = std::move(lines); }
    const std::string& GetPath() const { return path; }  // of the file it was read from or written to

private:
    friend class NcSettingsFiles_c;
    std::map<std::string, Value_t> values;
    std::map<std::string, std::vector<std::string>> tables;
    std::vector<std::string> rules;
    std::string path;
};

class NcSettingsFiles_c {
public:
    std::vector<std::string> List() const;                     // names without extension, each once
    bool Read(const std::string& name, NcSettings_c&) const;   // false leaves the settings as they were
    bool Write(const std::string& name, NcSettings_c&) const;  // into the model's attribute folder
    bool Delete(const std::string& name) const;                // only there

private:
    std::string extension = ".ncfs";
};
