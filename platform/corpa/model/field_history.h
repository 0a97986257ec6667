#pragma once

// Which commit has last changed which field of an object. So a model and a copy of it that have gone on apart can tell what each of them
// has done to one object. Points, and what components have made, are left out. Only for the sources of this folder.

#include <compare>
#include <functional>
#include <map>
#include <set>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "corpa/store/id_map.h"
#include "corpa/store/store.h"

namespace model {

class FieldHistory_c {
public:
    struct Change_s {
        int commit = 0;
        bool isDragged = false;  // by a grid
        auto operator<=>(const Change_s&) const = default;

        // As one number, of which half a million take little room.
        explicit Change_s(int32_t packed) : commit(packed >> 1), isDragged(packed & 1) {}
        Change_s(int commit, bool isDragged) : commit(commit), isDragged(isDragged) {}
        int32_t Packed() const { return commit << 1 | int32_t(isDragged); }
    };
    using Changes_t = store::IdMap_c;  // by object

    static FieldHistory_c Of(const store::Store_c& copy);

    bool Knows(int since) const { return begin <= since; }                     // all changes after that commit
    const std::map<std::string, Changes_t>& Fields() const { return fields; }  // attributes begin with "@"

    void Note(int id, const store::Record_s& before, const store::Attributes_t*, const store::Record_s& after, const store::Attributes_t*,
              Change_s);
    void PutNoted();  // after the last of several
    void Restamp(const std::set<int>& ids, int before, int now);
    std::string Text(int lastCommit) const;

private:
    int begin = 0;
    std::map<std::string, Changes_t> fields;
    std::map<std::string, std::vector<Changes_t::Entry_t>> noted;
};

const FieldHistory_c& fieldHistory();  // of the open model, up to now

void noteFields(std::span<const store::Change_s>);                  // of a commit, before it is stamped
void stampFields(bool isByGrid);                                    // what was noted is the work of the last commit, and of those before it
void restampFields(const std::set<int>& ids, int before, int now);  // what that commit did to these was done by another one
void keepFieldsForUndo();                                           // before the commit of an import
bool bringFieldsBack();                                             // after an undo; false: it was not that of the last import
std::function<std::string()> fieldHistoryAsText();                  // as it is now; the function may run on any thread
void readFieldHistory();                                            // out of the store
constexpr const char* fieldBlock = "fields";

}  // namespace model
