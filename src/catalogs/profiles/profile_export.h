#pragma once

// Profiles for other models and programs: the export text, *.lis, with the cross sections and property definitions that the profiles need,
// *.clb for parametric definitions, and packages, *.uel, for sketched cross sections and the profiles made of them. A file is replaced only
// by a whole new one. True when it was written.

#include <set>
#include <string>

namespace catalogs {
class ProfileManager_i;
}
struct pdbProfileTreeRule_t;

struct dpmExportTarget_t {
    std::string folder;  // empty: the model's
    std::string lisFile = "profiles.lis", clbFile = "profiles.clb", uelFile = "profiles.uel", rulesFile = "rules.lis";
};

class dpmProfileExport_c {
public:
    explicit dpmProfileExport_c(catalogs::ProfileManager_i* catalog) : catalog(catalog) {}  // not owned; without one all fails

    bool ExportCatalogToFile(const std::string& path) const;
    bool ExportProfile(const std::string& path, const std::string& profile) const;  // with the ending of its kind, unless it has it
    bool ExportProfileToTextFile(const std::string& path, const std::string& profile) const;  // under just this name
    bool ExportRuleToFile(const std::string& path, const pdbProfileTreeRule_t*) const;        // library profiles, also those of rules below
    bool ExportRulesToFolder(const dpmExportTarget_t&, const pdbProfileTreeRule_t*, bool withNext) const;  // with the rules behind it
    static std::string GetExportFileName(const std::string& profile);                                      // A/B: A_B_renamed.lis

private:
    bool WriteText(const std::string& path, const std::set<std::string>& profiles) const;

    catalogs::ProfileManager_i* catalog;
};
