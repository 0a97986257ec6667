#pragma once

// The two kinds of files that describe dialogs: objects.inp, and the files of components. A fault stops the file with a message in the
// session log; what was read before stays. A file that ends inside a block has failed.

#include <string>
#include <vector>

#include "dialogs/object/connections/component_toolbars.h"

// Levels: 1 model, 2 project, 3 firm, 4 system, 5 QZ_INP. False when the file is missing or has a fault.
bool appl_read_object_parameters(const std::string& path, int level);

struct InpComponentFile_s {
    std::string name{}, path{};  // the name with the preferred suffix is tried first
    int group = 0;               // of application.inp
    bool isPlugin = false;
    bool isCustom = false;    // of a custom component,
    std::string className{};  // of this class
    bool allowsMultiple = false;
};
constexpr int INP_LIST_PAGE = 11111;
bool applReadInputParameters(const InpComponentFile_s&, int& pageCounter);  // true when a block was read before the first that failed

struct InpPage_s {  // a toolbar of components
    int number = 0;
    std::string name;
    std::vector<od_component_entry_s> icons;  // the first holds only the logo
};
const std::vector<InpPage_s>& inp_pages();  // of all files that were read, but those of plug-ins

std::string appl_get_preferred_file_name(const std::string& name);  // with QZ_PREFERED_INP_FILE_SUFFIX in front of its extension
