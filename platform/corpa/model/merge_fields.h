#pragma once

// Two users have changed one object. What each of them has changed stays; where both have changed the same, the one who was first holds.
// Only for the sources of this folder.

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "corpa/model/conflicts.h"
#include "corpa/store/store.h"

namespace model {

std::string fieldOf(const std::string& path);  // "contour" of "contour.3.p": lists and numbers are one thing

std::vector<Conflict_s::Field_s> OtherRules(const store::Attributes_t* before, const store::Attributes_t* now);  // of numbering

class FieldMerge_c {
public:
    // In each, other objects go by the same names.
    using Lines_t = std::vector<std::string>;  // of fieldsAsText
    FieldMerge_c(const Lines_t& before, const Lines_t& ours, const Lines_t& theirs);
    void SetAttributes(const store::Attributes_t* before, const store::Attributes_t* ours, const store::Attributes_t* theirs);

    // Where nobody has kept what both once had, but who has changed what. Attributes begin with "@".
    enum Side_e { Ours, Theirs, Both };
    using ChangedBy_t = std::function<Side_e(const std::string& field)>;
    FieldMerge_c(const Lines_t& ours, const Lines_t& theirs, const ChangedBy_t&);
    void SetAttributes(const store::Attributes_t* ours, const store::Attributes_t* theirs, const ChangedBy_t&);
    void LetOursHold();  // where both have changed the same

    // Fields that list objects, each once and in any order, are disputed by nobody: what either side has added or taken out counts.
    void SetLists(std::shared_ptr<const store::Record_s> before, const std::function<bool(const std::string& field)>& isList);

    // Of a piece of a component, the values that the component has given on either side are no user's: what a user has changed holds.
    void SetPiece(const store::Attributes_t* ours, const store::Attributes_t* theirs);

    bool TakesTheirs() const { return takesTheirs; }  // known of the second kind only
    bool KeepsOurs() const { return !fields.empty() || !attributes.empty() || !lists.empty() || !rules.empty(); }
    bool IsDisputed(const std::string& field) const { return disputed.contains(fieldOf(field)); }
    bool IsDisputed() const { return !disputed.empty(); }
    const std::vector<Conflict_s::Field_s>& DisputedRules() const { return disputedRules; }  // of numbering

    // With the identifiers of this model. `theirs` gets what we have changed.
    void Merge(const store::Record_s& ours, store::Record_s& theirs) const;
    void Merge(const store::Attributes_t* ours, store::Attributes_t& theirs) const;

private:
    std::set<std::string> fields, attributes;  // that are as we have them
    std::set<std::string> disputed;            // also attributes
    std::set<std::string> lists;               // that both have changed
    std::map<std::string, std::string> rules;  // of numbering, that only we have changed
    std::vector<Conflict_s::Field_s> disputedRules;
    std::shared_ptr<const store::Record_s> base;
    bool takesTheirs = false;
};

}  // namespace model
