/*
 * Takes what components have made here back to the agreed state, so that a merge can go on from
 * there. Both entry functions wrap each candidate in a Run_c, ask it whether it may go back, and
 * let it restore, remove and tidy up its pieces. One BackToAgreed_c serves all runs of a call and
 * is made only when there are components to look at. ValuesOfComponent gives the text by which a
 * run tells whether the settings of a component have changed.
 */
#include "corpa/model/yielding_runs.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "corpa/model/agreed.h"
#include "corpa/model/back_to_agreed.h"
#include "corpa/model/dump.h"
#include "corpa/model/events.h"
#include "corpa/model/merge.h"
#include "corpa/model/rows.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/own_deletions.h"
#include "corpa/objects/own_values.h"
#include "corpa/objects/rules.h"
#include "corpa/records/service_records.h"

namespace model {

namespace {

// An object with no agreed state is new here and counts as reshaped; otherwise a change matters
// only if it touches the body.
bool isReshapedHere(int id) {
    const Agreed_s* const before = isContentChangedHere(id) ? agreedOn(id) : nullptr;
    return isContentChangedHere(id) && (!before || !objects::SameBody(*before->record, *db().Find(id)->record));
}

class Run_c {  // what a component has made here since then
public:
    // The pieces are listed once, before anything is put back, so the later steps work on the same
    // list even when members come or go.
    Run_c(int component, BackToAgreed_c& agreed) : component(component), pieces(withMembers(db(), {component})), agreed(agreed) {}

    bool MayGoBack(const std::set<int>& yielding) const {
        const store::Object_s& row = *db().Find(component);
        const Agreed_s* const before = agreedOn(component);
        if (row.father || (isContentChangedHere(component) && !before)) return false;
        if (before && ValuesOf(*before) != ValuesOf({row.record, row.attributes})) return false;
        // Missing secondaries are accepted only if they have yielded, since the loss is then a
        // result of the change that is given up.
        if (before && !HasOnlyLeft(SecondariesOf(*before->record), SecondariesOf(*row.record), yielding)) return false;
        Ids_t inputs = referencesIn(db(), component);
        if (before) std::ranges::copy(referencesOf(*before->record), std::back_inserter(inputs));
        // Loops over a copy, because the body appends to inputs and could move its storage. The
        // points count as inputs, too: one moved here shapes the part that stands on it.
        for (const int input : Ids_t(inputs))
            for (const int point : referencesIn(db(), input))
                if (db().Get<db_point_s>(point)) inputs.push_back(point);
        const auto isOurs = [&](int id) {
            // An input may also stand in the library, so it is gone only when neither database has
            // it.
            const bool isGone = !db().Find(id) && !db(store::DB_LIBRARY).Find(id);
            return isGone || (!yielding.contains(id) && isReshapedHere(id));
        };
        return std::ranges::none_of(inputs, isOurs) && std::ranges::none_of(pieces, [this](int id) { return IsOfUser(id); });
    }

    // The user has changed its parts, or its own values, which stay: it is to be built for them again.
    bool MayBeBuiltAgain() const {
        const Agreed_s* const before = agreedOn(component);
        const bool isNew = isContentChangedHere(component) && !before;
        if (isNew || db().Find(component)->father || objects::HasOwnValues(component)) return false;
        // Where there is an agreed state its inputs are the ones that must still exist, not those
        // the component refers to now.
        const Ids_t inputs = before ? referencesOf(*before->record) : referencesIn(db(), component);
        const auto isThere = [](int id) { return db().Find(id) || db(store::DB_LIBRARY).Find(id); };
        if (!std::ranges::all_of(inputs, isThere)) return false;
        return std::ranges::none_of(pieces, [this](int id) { return IsOfUser(id); });
    }

    void GoBack(bool isPiecesOnly = false) {
        const objects::Quiet_c quiet;
        // Noted before anything is put back, as that can change the assembly of a part; those left
        // empty are dropped at the end.
        std::set<int> assemblies;  // plates that have come off a part here have one of their own
        for (const int id : pieces)
            if (const auto* const part = db().Get<db_part_s>(id)) assemblies.insert(part->assembly);
        // Runs over a copy of the list, which Bring may change. Deleted pieces come back first, so
        // they are there again when the others are put back.
        for (const auto& [id, guid] : BackToAgreed_c::Deleted_t(agreed.Deleted()))
            if (IsItsPiece(id)) agreed.Bring(id);
        for (const int id : pieces)
            if (id != component || !isPiecesOnly) agreed.Put(id);
        // An earlier erasure may have taken a piece with it, hence the search before each one.
        for (const int id : pieces)  // last: bolts that have only got a new plate would fall with it
            if (db().Find(id) && isContentChangedHere(id) && !agreedOn(id)) objects::Erase(id);
        for (const int id : assemblies) objects::DropEmptyAssembly(id);
    }

private:
    // Expects an object that has an agreed state. It belongs here if its agreed father is the
    // component or one of the pieces, so members of members are found, too.
    bool IsItsPiece(int deleted) const {
        const int father = agreedOn(deleted)->father;
        return father == component || std::ranges::find(pieces, father) != pieces.end();
    }

    // Packs the agreed state into a row, so that both sides of the comparison pass through the
    // same filter. Plain numbers do for the identifiers, as the text is only compared.
    static std::vector<std::string> ValuesOf(const Agreed_s& component) {
        store::Object_s row;
        row.record = component.record;
        row.attributes = component.attributes;
        return ValuesOfComponent(row, [](int id) { return std::to_string(id); });
    }
    static const Ids_t& SecondariesOf(const store::Record_s& component) {
        return dynamic_cast<const db_component_fields_s&>(component).secondaries;
    }

    // With 4 and 7 before and 4 now, it holds if 7 or one of its points yields. With 4 and 9 now
    // it fails, as 9 was added here.
    static bool HasOnlyLeft(const Ids_t& before, const Ids_t& now, const std::set<int>& yielding) {
        const auto isIn = [](const Ids_t& all) { return [&all](int id) { return std::ranges::count(all, id) > 0; }; };
        const auto hasYielded = [&](int part) {
            const Ids_t its = referencesIn(db(), part);
            return yielding.contains(part) || std::ranges::any_of(its, [&](int point) { return yielding.contains(point); });
        };
        return std::ranges::all_of(now, isIn(before)) &&
               std::ranges::all_of(before, [&](int part) { return isIn(now)(part) || hasYielded(part); });
    }

    bool IsOfUser(int piece) const {  // or he has put something on it
        const store::Object_s& row = *db().Find(piece);
        if (piece == component || !isContentChangedHere(piece)) return false;
        const Agreed_s* const before = agreedOn(piece);
        if (before) return objects::OwnFields(before->attributes.get()) != objects::OwnFields(row.attributes.get());
        // An assembly refers to its parts anyway, so it is no sign that somebody has used a new
        // piece.
        const auto isOutside = [this](int user) {
            return db().Find(user)->type != DB_ASSEMBLY && std::ranges::find(pieces, user) == pieces.end();
        };
        return !objects::OwnFields(row.attributes.get()).empty() || std::ranges::any_of(db().Referrers(piece), isOutside);
    }

    const int component;
    const Ids_t pieces;
    BackToAgreed_c& agreed;
};

}  // namespace

void TakeBackRuns(const std::set<int>& yielding) {
    // A point that yields takes along the objects that refer to it, since connections join those
    // and not the point.
    std::set<int> parts = yielding, components;
    for (const int id : yielding)
        for (const int owner : db().Get<db_point_s>(id) ? db().Referrers(id) : Ids_t()) parts.insert(owner);
    for (const int type : {DB_JOINT, DB_MACRO})
        for (const int id : parts.empty() ? Ids_t() : db().Ids(type)) {
            const Agreed_s* const before = agreedOn(id);  // it may have left a part since
            const Ids_t joined = before ? referencesOf(*before->record) : referencesIn(db(), id);
            if (std::ranges::any_of(joined, [&](int one) { return parts.contains(one); })) components.insert(id);
        }
    if (components.empty()) return;
    BackToAgreed_c agreed;
    // Each run is asked just before it goes back, so it sees what the runs before it have changed.
    for (const int id : components)
        if (Run_c run(id, agreed); run.MayGoBack(yielding)) run.GoBack();
}

std::set<int> TakeBackToBuildAgain(const std::set<int>& components) {
    std::set<int> back;
    if (components.empty()) return back;
    BackToAgreed_c agreed;
    for (const int id : components) {
        Run_c run(id, agreed);
        if (!run.MayBeBuiltAgain()) continue;
        // The component itself keeps its present state; only its pieces go back.
        run.GoBack(true);
        back.insert(id);
    }
    return back;
}

std::vector<std::string> ValuesOfComponent(const store::Object_s& component, const std::function<std::string(int id)>& nameOf) {
    std::vector<std::string> values = fieldsAsText(*component.record, nameOf);
    std::erase_if(values, [](const std::string& line) {
        // The name ends at the first " = ": "status = 3" gives "status". A line without it is
        // taken whole.
        const std::string field = line.substr(0, line.find(" = "));
        return isPlaceOfComponent(field) || field == "secondaries";
    });
    // A component without attributes is treated as one with an empty set. Names that begin with
    // two underscores are left out.
    for (const auto& [name, value] : component.attributes ? *component.attributes : store::Attributes_t())
        if (!name.Text().starts_with("__")) values.push_back(name.Text() + " = " + valueAsText(value));
    if (const std::string deleted = objects::WhichAreDeleted(component); !deleted.empty()) values.push_back("deleted = " + deleted);
    return values;
}

}  // namespace model
