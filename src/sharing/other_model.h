#pragma once

// What objects need beside themselves when they come from another model: the dialogs of their components with what was saved of
// them, entries of its catalogs, and the lists that their own attributes choose from.

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "corpa/model/news.h"
#include "corpa/model/other_marks.h"
#include "corpa/model/saved_entries.h"

class shrOtherModel_c {  // made before they come
public:
    explicit shrOtherModel_c(std::string folder);
    void TakeOptions() const;  // before they are committed: their attributes keep their texts, which this model may number in another way
    void FollowOwnSizes() const;  // connections that were made for other sizes of a profile there
    const model::Numbers_t& NumbersBefore() const { return numbersBefore; }
    void TakeReferenceFiles() const;                    // that are out of reach here
    bool TakeSavedSettings() const;                     // of dialogs, filters and layouts that this model lacks; false: there are none
    bool TellConflicts(model::News_s news = {}) const;  // and drawings that stay there; false: there are none
    // Takes the dialogs, and tells what has changed, and what this model lacks or has otherwise
    void Finish(const std::vector<int>& objects, const model::News_s& = {}) const;

private:
    const std::string folder;
    mutable std::vector<std::string> taken;  // entries of its catalogs
    const model::EntriesFirst_c entriesFirst;
    const model::Numbers_t numbersBefore;
    const std::map<int, int64_t> before;  // definitions, with the time of their last change
};
