/*
 * Creates, changes and reads bolt groups in the model on behalf of component applications.
 * Creating turns a part record and a list of part ids into a bolt record and checks both before
 * the model is asked for a group. Changing reads the stored group, alters a copy and writes it
 * back whole, and reading copies its fields into the caller's record. Failure is answered with 0
 * or through dotRefuse or ucmdFailed.
 */
#include "components/commands/bolt_commands.h"

#include "base/plugins/refusals.h"
#include "components/commands/library_access.h"
#include "components/commands/part_record.h"
#include "components/rpc/command.h"

using namespace component;

namespace {

// An empty list is refused too, since all_of alone would accept it.
bool areParts(const Ids_t& ids) {
    return !ids.empty() && std::ranges::all_of(ids, [](int id) { return ucmdRead<db_part_s>(id).has_value(); });
}

}  // namespace

int ucmd_create_bolt(const ucmd_part_record_t& record, const ucmd_connection_t& connection, const Vector_c& a, const Vector_c& b) {
    const int count = connection.Get(connection.count);
    // Checked before the loop, which would otherwise read past the record's list of parts. A
    // negative count gets through here, but leaves the list empty and is refused by areParts.
    if (count > int(connection.MostParts)) return 0;
    Ids_t parts;
    for (int i = 0; i < count; ++i) parts.push_back(connection.Get(connection.parts[i]));
    std::optional<db_bolt_s> bolt = ucmdBoltRecordToDb(record);
    if (!areParts(parts)) return dotRefuse("it bolts parts, and one of these is none");
    if (!bolt || bolt->positions.empty() || !ucmdIsValid(a) || !ucmdIsValid(b))
        return dotRefuse("it has no bolts, or a value of its record is no number");
    const int id = models().CreateBolts(*bolt, parts, a, b);
    return id ? id : dotRefuse("its size is none, or its points lie in one place");
}

int ucmd_create_screw(const ucmd_part_record_t& record, const ucmd_connection_t& connection, const Vector_c& a, const Vector_c& b) {
    return ucmd_create_bolt(record, connection, a, b);
}

// The group is named by the id within the record. All changes go to a copy, so each return of 0
// before the last line leaves the stored group as it was. The flags add up: 5 changes the standard
// and the sizes, but neither structure nor position.
int ucmd_modify_screw_object(const qz_screw_t& from, int flags) {
    std::optional<db_bolt_s> bolt = ucmdRead<db_bolt_s>(from.Get(from.id));
    if (!bolt || !flags) return 0;
    ucmdFields_c get(from);
    if (flags & 1) bolt->standard = get(Text_t{from.standard.offset, 32});  // a long one runs on over the points
    if (flags & 2) bolt->structure = get(from.structure);
    if (flags & 4) {
        bolt->size = get(from.size);
        // Needs the new size, so it comes after the line that sets it.
        bolt->hole = ucmdHoleFor(bolt->size, get(from.holeSize));
        bolt->assemblyType = get(from.assemblyType);
        bolt->threadIn = get(from.threadIn);
        bolt->slotType = get(from.slotType);
        bolt->slotDirection = get(from.slotDirection);
        bolt->slotX = get(from.slotX);
        bolt->slotY = get(from.slotY);
        bolt->perfLength = get(from.perfLength);
        bolt->extraLength = get(from.extraLength);
        // A size of 0 or less is refused here, before anything is written.
        if (!get || bolt->size <= 0) return 0;
    }
    // The place is the last step that can refuse; without flag 8 the record's place isn't looked
    // at.
    if (flags & 8 && !ucmdTakePlace(from, bolt->place)) return 0;
    return ucmdWrite(*bolt);
}

int ucmd_modify_bolt_parts(int id, int count, std::span<const int> parts) {
    // The count must fit the span before an iterator is formed from it.
    if (!ucmdHolds(parts, count)) return 0;
    const Ids_t ids(parts.begin(), parts.begin() + count);
    return areParts(ids) && models().SetBoltParts(id, ids);
}

int ucmd_select_screw(int id, qz_screw_t& out) {
    const std::optional<db_bolt_s> bolt = ucmdRead<db_bolt_s>(id);
    // A hidden group is answered like one that doesn't exist, and the output isn't touched.
    if (!bolt || ucmdIsHidden(id)) return ucmdFailed("ucmd_select_screw");
    out.Set(out.id, id);
    out.Set(out.system, bolt->phase);
    out.Set(out.standard, bolt->standard);
    out.Set(out.start, bolt->start);
    out.Set(out.end, bolt->end);
    ucmdPutPlace(bolt->place, out);
    out.Set(out.slots, bolt->slots);
    out.Set(out.slotType, bolt->slotType);
    out.Set(out.slotDirection, bolt->slotDirection);
    out.Set(out.slotX, bolt->slotX);
    out.Set(out.slotY, bolt->slotY);
    out.Set(out.size, bolt->size);
    out.Set(out.holeSize, bolt->hole);
    out.Set(out.perfLength, bolt->perfLength);
    out.Set(out.extraLength, bolt->extraLength);
    out.Set(out.cutLength, bolt->cutLength);
    out.Set(out.threadIn, bolt->threadIn);
    out.Set(out.structure, bolt->structure);
    out.Set(out.assemblyType, bolt->assemblyType);
    out.Set(out.count, int(bolt->positions.size()));
    for (size_t i = 0; i < bolt->positions.size(); ++i) out.Set(out.positions[i], bolt->positions[i]);
    return 1;
}

RPC_COMMAND(ucmd_create_bolt);
RPC_COMMAND(ucmd_create_screw);
RPC_COMMAND(ucmd_modify_screw_object);
RPC_COMMAND(ucmd_modify_bolt_parts);
RPC_COMMAND(ucmd_select_screw);
