/*
 * Copies objects between stores while their identifiers change, and compares objects across
 * stores. transfer first settles an identifier for each travelling object, then writes the records
 * with their references renumbered, and last sets attributes and headers, which may point to any
 * object of the batch. The map t.ids is shared by all these steps and also remembers the answers
 * for objects that stay behind. The comparisons name references by GUID instead of by identifier,
 * and treat phases and lots with equal numbers as the same.
 */
#include "corpa/model/transfer.h"

#include <algorithm>
#include <cctype>
#include <memory>
#include <set>
#include <vector>

#include "corpa/model/dump.h"
#include "corpa/model/events.h"
#include "corpa/model/texts.h"
#include "corpa/objects/partner_lists.h"
#include "corpa/objects/pieces.h"
#include "corpa/objects/rules.h"
#include "corpa/records/service_records.h"

namespace model {

namespace {

// Replaces the references a record shows to its visitor. In a single field 0 means no reference
// and stays; in a list, entries that are 0 or become 0 are removed, so the list may get shorter.
class Renumber_c : public store::FieldVisitor_i {
public:
    explicit Renumber_c(std::function<int(int)> newId) : newId(std::move(newId)) {}

private:
    void Reference(std::string_view, int32_t& id) override {
        if (id) id = newId(id);
    }
    void References(std::string_view, std::vector<int32_t>& ids) override {
        for (int32_t& id : ids) id = id ? newId(id) : 0;
        std::erase(ids, 0);
    }
    std::function<int(int)> newId;
};

// Rules name objects by their identifiers as texts, two fields behind the property: …|proId|label|12 13|…
std::string renumberRules(const std::string& text, const std::function<int(int)>& newId) {
    constexpr std::string_view sign = "|proId|", digits = "0123456789";
    std::string result;
    size_t at = 0;
    for (size_t found; (found = text.find(sign, at)) != text.npos;) {
        // The sign ends in a bar, so value is the bar behind the label and end the one behind the
        // identifiers. With 12 becoming 40 and 13 becoming 7, "|proId|label|12 13|" turns into
        // "|proId|label|40 7|".
        const size_t value = text.find('|', found + sign.size()), end = value == text.npos ? value : text.find('|', value + 1);
        if (end == text.npos) break;
        for (size_t from = value; (from = text.find_first_of(digits, from)) < end;) {
            const size_t to = text.find_first_not_of(digits, from);
            const std::string id = text.substr(from, to - from);
            // Numbers of ten digits or more are copied as they stand, since std::stoi throws on
            // what doesn't fit an int.
            result += text.substr(at, from - at) + (id.size() < 10 ? std::to_string(newId(std::stoi(id))) : id);
            at = from = to;
        }
        result += text.substr(at, end - at);
        // The closing bar is not consumed, because it may be the first character of the next sign.
        at = end;
    }
    return result + text.substr(at);
}

// Identifiers that stand in fields of other kinds.
void renumberSpecial(store::Record_s& record, const std::function<int(int)>& newId) {
    if (auto* text = dynamic_cast<db_text_s*>(&record); text && text->kind == FILTER_RULES) text->text = renumberRules(text->text, newId);
    if (auto* object = dynamic_cast<db_object_s*>(&record); object && object->lot) object->lot = newId(object->lot);
    if (auto* view = dynamic_cast<applView_t*>(&record); view && view->filter_number) view->filter_number = newId(view->filter_number);
    if (auto* series = dynamic_cast<db_numbering_s*>(&record)) {
        // The entries are keyed by identifier, so they are collected under their new keys and put
        // back together; those whose object has no counterpart are left out.
        std::vector<store::IdMap_c::Entry_t> seen;
        for (const auto& [id, state] : series->seen)
            if (const int here = newId(id)) seen.emplace_back(here, state);
        series->seen.clear();
        series->seen.Put(std::move(seen));
    }
}

// What a user gave them. Each store has its own identifiers of a part's partners; those that it doesn't hold may be any.
bool sameAttributes(const store::Store_c& a, const store::Object_s& one, const store::Store_c& b, const store::Object_s& other) {
    // Takes the list of partners out of a copy of the attributes and turns it into signs with
    // GUIDs, so that the remaining attributes can be compared directly.
    const auto read = [](const store::Store_c& database, const store::Object_s& row, std::vector<std::string>& partners) {
        store::Attributes_t attributes = row.attributes ? *row.attributes : store::Attributes_t();
        const store::Value_t* list = attributes.Get(objects::connectedPartsAttribute);
        const std::string* text = list ? std::get_if<std::string>(list) : nullptr;
        Ids_t ids = text ? objects::ReadConnectedParts(*text) : Ids_t();
        // Positive entries come first, each group in its old order: how the two signs are mixed in
        // the list makes no difference.
        std::ranges::stable_partition(ids, [](int id) { return id > 0; });
        for (const int id : ids) {
            const store::Object_s* partner = database.Find(std::abs(id));
            partners.push_back((id > 0 ? "+" : "-") + (partner ? partner->guid.Text() : std::string()));
        }
        attributes.Set(objects::connectedPartsAttribute, std::nullopt);
        return attributes;
    };
    std::vector<std::string> partners, others;
    // An entry of size 1 is a bare sign, of a partner its store doesn't hold. It matches any
    // partner with the same sign, but the number of partners must still agree.
    return read(a, one, partners) == read(b, other, others) && std::ranges::equal(partners, others, [](const auto& p, const auto& q) {
               return p[0] == q[0] && (p == q || p.size() == 1 || q.size() == 1);
           });
}

}  // namespace

std::shared_ptr<store::Record_s> renumbered(const store::Record_s& original, const std::function<int(int)>& newId) {
    const std::shared_ptr<store::Record_s> record = original.Clone();
    // The test asks about the original identifiers, so it has to run before the visitor replaces
    // them. newId is thus asked more than once for an identifier and must give the same answer
    // each time.
    objects::EraseBesideReferences(*record, [&](int id) { return newId(id) == 0; });
    Renumber_c renumber(newId);
    record->Visit(renumber);
    renumberSpecial(*record, newId);
    return record;
}

int twinOf(const store::Store_c& to, const store::Record_s& record) {
    const auto* phase = dynamic_cast<const db_phase_c_tag*>(&record);
    const auto* lot = dynamic_cast<const db_lot_c_tag*>(&record);
    if (!phase && !lot) return 0;
    for (const int id : to.Ids(record.type)) {
        if (phase && to.Get<db_phase_c_tag>(id)->number == phase->number) return id;
        if (lot && to.Get<db_lot_c_tag>(id)->number == lot->number) return id;
    }
    return 0;
}

bool transfer(Transfer_s& t, const Ids_t& foreign) {
    std::vector<std::pair<const store::Object_s*, bool>> rows;  // and whether it is new here
    std::set<int> heirs;
    for (const int id : foreign) {
        const store::Object_s* row = t.from.Find(id);
        // Skips what the source doesn't hold, repeated identifiers, and objects the caller has
        // mapped beforehand.
        if (!row || t.ids.contains(id)) continue;
        const store::Object_s* present = t.asNew ? nullptr : t.to.Find(row->guid);
        const int twin = present ? 0 : twinOf(t.to, *row->record);
        if (twin) present = t.to.Find(twin);
        if ((twin && !t.mergesTwins) || (present && (present->type != row->type || (t.replaces && !t.replaces(*present, *row))))) {
            // The object here stays untouched, yet the mapping is kept: references of the other
            // travellers lead to it.
            t.ids[id] = present->id;
            continue;
        }
        const int heir = !present && t.heir ? t.heir(id) : 0;
        if (heir) heirs.insert(heir);
        // The order of choice is the object with the same GUID or number, then the heir, then a
        // reserved identifier, then the next free one. All are settled before any record is
        // written, so that records may refer to each other in both directions.
        t.ids[id] = present ? present->id : heir ? heir : t.number ? t.number(id) : t.to.NextId();
        rows.emplace_back(row, !present && !heir);
    }
    // Each answer goes into t.ids, a 0 as well, so outside is asked only once per object and all
    // references to it agree.
    const std::function<int(int)> newId = [&](int id) {
        if (const auto found = t.ids.find(id); found != t.ids.end()) return found->second;
        if (t.outside) return t.ids[id] = t.outside(id);
        const store::Object_s* row = t.from.Find(id);
        const store::Object_s* present = row ? t.to.Find(row->guid) : nullptr;
        return t.ids[id] = present ? present->id : 0;
    };

    // Keep is reached only at the end. A return before it leaves the save point unkept, which
    // takes back the records already written.
    store::SavePoint_c whole(t.to.Journal());
    for (const auto& [row, isNew] : rows) {
        const std::shared_ptr<store::Record_s> record = renumbered(*row->record, newId);
        record->id = t.ids[row->id];
        if (t.change) t.change(*record);
        // Insert must use the identifier given to the object above, because other records may
        // already refer to it.
        if (isNew ? t.to.Insert(*record) != record->id : !t.to.Update(*record)) return false;
        (isNew || heirs.contains(record->id) ? t.inserted : t.updated).push_back(record->id);
    }
    for (const auto& [row, isNew] : rows) {  // fathers may come after their children
        const int id = t.ids[row->id];
        const bool isHeir = heirs.contains(id);
        store::Attributes_t attributes;
        // An heir starts from its own attributes and the incoming ones are laid over them: those
        // with the same name are replaced, the others stay.
        if (const auto& own = t.to.Find(id)->attributes; isHeir && own) attributes = *own;
        const store::Attributes_t given = !row->attributes ? store::Attributes_t()
                                          : t.asNew        ? objects::AttributesOfCopy(*row)
                                                           : *row->attributes;
        for (const auto& [name, value] : given) {
            // This attribute holds the number of a text row, which is an identifier like any other
            // and must be renumbered; other values are passed on unchanged.
            const auto* text = name.Text() == "__LabelContentId" ? std::get_if<int32_t>(&value) : nullptr;
            attributes.Set(name.Text(), text ? store::Value_t(newId(*text)) : value);
        }
        if (const store::Value_t* mark = row->Attribute(objects::runAttribute);
            mark && t.to.Number() != store::DB_LIBRARY && std::ranges::find(foreign, row->father) != foreign.end())
            attributes.Set(objects::runAttribute, *mark);  // a component that comes along joins its pieces
        objects::RenumberPartners(attributes, newId);
        if (t.changeAttributes && !isNew && !isHeir) t.changeAttributes(id, attributes);
        t.to.SetAttributes(id, std::move(attributes));
        store::HeaderChange_s header;
        if (!t.asNew) header.guid = row->guid;
        header.father = row->father ? newId(row->father) : 0;
        // An heir keeps its own owner and times; its GUID, however, becomes that of the incoming
        // object unless asNew is set.
        if (!isHeir) {
            header.owner = row->owner.Text();
            header.created = row->created;
            header.modified = row->modified;
        }
        t.to.SetHeader(id, header);
    }
    whole.Keep();
    return true;
}

bool sameContent(const store::Store_c& a, const store::Object_s& one, const store::Store_c& b, const store::Object_s& other) {
    const auto nameIn = [&](int id) {
        const store::Object_s* row = a.Find(id);
        return row ? row->guid.Text() : std::string();
    };
    // A phase with number 3 may have different GUIDs in the two stores. If its GUID is unknown in
    // a, the GUID of a's phase 3 is used, so references to either count as equal.
    const auto nameInOther = [&](int id) {
        const store::Object_s* row = b.Find(id);
        const int twin = row && !a.Find(row->guid) ? twinOf(a, *row->record) : 0;
        return twin ? nameIn(twin) : row ? row->guid.Text() : std::string();
    };
    if (one.type != other.type || fieldsAsText(*one.record, nameIn) != fieldsAsText(*other.record, nameInOther)) return false;
    return (!one.attributes && !other.attributes) || sameAttributes(a, one, b, other);
}

bool sameButMark(const store::Store_c& a, const store::Object_s& one, const store::Store_c& b, const store::Object_s& other) {
    const db_number_s *const number = numberOf(one.record.get()), *const wanted = numberOf(other.record.get());
    if (!number || !wanted) return sameContent(a, one, b, other);
    const std::shared_ptr<store::Record_s> marked = one.record->Clone();
    // Gives a clone of one the number of other, so that any difference left lies elsewhere. The
    // cast writes only to this fresh clone; the stored row is not touched.
    const_cast<db_number_s&>(*numberOf(marked.get())) = *wanted;
    store::Object_s alike = one;
    alike.record = marked;
    return sameContent(a, alike, b, other);
}

}  // namespace model
