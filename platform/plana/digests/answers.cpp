// Answers that hold until the model changes.

#include "plana/digests/answers.h"

#include <tuple>
#include <vector>

#include "corpa/model/packets.h"
#include "corpa/records/assembly.h"
#include "corpa/records/rebar.h"
#include "plana/making/making.h"
#include "plana/outdated.h"
#include "plana/state.h"

namespace drawings {

namespace {

// Points into the record itself, so it is good only as long as the row. Null for a null row and
// for types without such a number.
const db_number_s* numberIn(const model::store::Object_s* row) {
    const model::store::Record_s* record = row ? row->record.get() : nullptr;
    if (const auto* part = dynamic_cast<const db_part_s*>(record)) return &part->number;
    if (const auto* assembly = dynamic_cast<const db_assembly_s*>(record)) return &assembly->number;
    if (const auto* bars = dynamic_cast<const db_rebar_s*>(record)) return &bars->number;
    return nullptr;
}

}  // namespace

const db_number_s* numberOf(int object) { return numberIn(model().Find(object)); }

Answers_s::Answers_s() { model().AddListener(this); }

void Answers_s::OnChange(const model::store::Change_s& change) {
    const bool isNew = model().Journal().Running() == model::store::Reason_e::Change;  // undo brings back what has been told
    // Only objects that come in while a packet is being written are noted as come; deleting one
    // takes it out again.
    if (isNew && !change.before && !model::WriterOfPacket().empty()) NoteCome(change.id, change.after);
    if (!change.after) come.erase(change.id);
    if (isNew && (change.type == DB_PART || change.type == DB_ASSEMBLY)) {
        const db_number_s *before = numberIn(change.before), *after = numberIn(change.after);
        // The first former number is kept: for P/1, then P/2, then P/3, try_emplace leaves P/1 in
        // both maps.
        if (before && after && std::tie(before->prefix, before->number) != std::tie(after->prefix, after->number))
            for (auto* const numbers : {&oldNumbers, &sinceNumbering}) numbers->try_emplace(change.id, *before);
    }
    // A changed drawing spoils only the answer about itself; links, revisions, views and windows
    // spoil none. Other types may affect all answers, so these are dropped and content rises.
    if (change.type == DB_DRAWING) {
        changes.erase(change.id);
    } else if (change.type != DB_DRAWING_LINK && change.type != DB_REVISION && change.type != DB_VIEW && change.type != DB_WINDOW) {
        ++content;
        changes.clear();
        positions.clear();
        marks.clear();
        lieAlike.clear();
    }
}

void Answers_s::NoteCome(int id, const model::store::Object_s* object) {
    come.insert(id);
    // An object that arrives with a number gets an empty former number, unless one is already
    // noted.
    if (const db_number_s* const number = numberIn(object); number && number->number) sinceNumbering.try_emplace(id);
}

void Answers_s::OnReload() {
    ++content;
    changes.clear();
    positions.clear();
    lieAlike.clear();
    marks.clear();
    shapes.clear();
    oldNumbers.clear();
    sinceNumbering.clear();
    come.clear();
    // nextFile() sees this count change and searches the drawings folder again.
    ++models;
}

Answers_s& answers() {
    static Answers_s* const answers = new Answers_s;  // the store may outlive statics
    return *answers;
}

// Groups parts and assemblies by type, prefix and number at the first question after a change.
// Those without a number share a group under 0, so callers test the number first.
Positions_t& positions() {
    Positions_t& positions = answers().positions;
    if (positions.empty())
        for (const int type : {DB_PART, DB_ASSEMBLY})
            for (const int id : model().Ids(type))
                if (const db_number_s* number = numberOf(id)) positions[{type, number->prefix, number->number}].push_back(id);
    return positions;
}

// How many equal pieces the drawing stands for, counting from the successor if there is one. Four
// parts numbered P/7 give 4; an unnumbered object gives 1.
int quantityOf(const db_drawing_c_tag& entry) {
    const int successor = successorOf(entry), object = successor ? successor : entry.object;
    const db_number_s* own = numberOf(object);
    if (!own || !own->number || entry.kind == KIND_CAST_UNIT_ALONE) return 1;
    return static_cast<int>(positions()[{model().Find(object)->type, own->prefix, own->number}].size());
}

// The list includes the object itself; without a number it is the only one.
std::vector<int> equalsOf(int object) {
    const db_number_s* own = numberOf(object);
    return own && own->number ? positions()[{model().Find(object)->type, own->prefix, own->number}] : std::vector{object};
}

int modelsOpened() { return answers().models; }
uint64_t contentRevision() { return answers().content; }

}  // namespace drawings
