/*
 * Orders the groups of a list for writers that want an assembly's main part first, and joins
 * fields into lines. The walk remembers by group what it has passed on.
 */
#include "fabrication/mis/mis_writers.h"

#include <cstdio>

void MisWalkAssemblies(const MisList_c& list, const std::function<void(const MisGroup_t&, misTurn_e)>& write) {
    const std::vector<MisGroup_t>& groups = list.Groups();
    std::vector<bool> isWritten(groups.size());
    for (size_t i = 0; i < groups.size(); ++i) {
        if (list.Lead(groups[i]).IsMain()) {
            write(groups[i], isWritten[i] ? MIS_MAIN_AGAIN : MIS_MAIN);
            isWritten[i] = true;
            continue;
        }
        for (size_t at = groups[i].first; at < groups[i].first + groups[i].count; ++at) {
            // Parts of one group can have different main parts, so each is looked up. A main part
            // that isn't in the list is reported, and the group is still written.
            const int main = list.FindGroup(list.Records()[at].main);
            if (main < 0) {
                std::printf("Material list: the main part of part %s is not in the list\n", list.Records()[at].position.c_str());
            } else if (!isWritten[size_t(main)]) {
                isWritten[size_t(main)] = true;
                write(groups[size_t(main)], MIS_MAIN_AHEAD);
            }
        }
        write(groups[i], MIS_OTHER);
    }
}

std::string MisJoin(std::initializer_list<std::string> fields, char separator) {
    std::string line;
    for (const std::string& field : fields) {
        if (&field != fields.begin()) line += separator;
        line += MisField(field, separator);
        // Counted from the end, the index meets the field's first character, provided that
        // MisField kept its length.
        if (separator == ',' && field.starts_with('"')) line[line.size() - field.size()] = '\'';
    }
    return line;
}
