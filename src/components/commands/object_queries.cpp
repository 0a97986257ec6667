/*
 * Answers questions about one model object by its id and changes its user attributes. Reads go
 * through ucmdRead or models() and are copied field by field into the caller's record. The report
 * value commands share reportValue and differ in how they convert its result. Attribute changes
 * run in a fixed order: hasAttribute tells whether the row exists, store checks and writes it, and
 * tell then prints a failure or lets the owner be touched or redrawn. Nothing is kept here between
 * calls.
 */
#include "components/commands/object_queries.h"
#include "components/commands/call_trace.h"

#include <cstdio>
#include <limits>

#include "ambra/attributes.h"
#include "components/commands/library_access.h"
#include "components/rpc/command.h"
#include "corpa/records/assembly.h"
#include "corpa/records/component.h"
#include "corpa/records/reference.h"
#include "dialogs/numbering/numbering_attributes.h"
#include "dialogs/numbering/numbering_settings.h"
#include "plana/drawings.h"
#include "reports/content/object_attributes.h"
#include "view/drawers/colour_by.h"
#include "view/libio/draw_views.h"

using namespace component;

namespace {

// Names are cut to this many characters before they are compared, and a component prefix counts
// towards them.
constexpr size_t longestName = 19;

struct ReportValue_s {
    // The zeros matter: a member that the lookup leaves alone is what a command for another type
    // hands out.
    int type = 0, integer = 0;  // type 0 integer, 1 double, 2 text
    double number = 0;
    std::string text;
};

// The lookup writes straight into the members of value, and its answer alone decides between a
// result and nullopt, so a 0 or an empty text can still be a found value.
std::optional<ReportValue_s> reportValue(int id, const std::string& name) {
    ReportValue_s value;
    return tplGetObjectAttribute(name, id, value.text, value.integer, value.number, value.type, 3) ? std::optional(value) : std::nullopt;
}

std::string prefixOf(int id) {  // empty for what is no component
    // Kinds 6 and 106 take the letter of a macro although they read as joints: number 12 gives
    // "m12_" for them and "j12_" for other kinds.
    if (const auto joint = ucmdRead<db_joint_c_tag>(id))
        return (joint->kind == 6 || joint->kind == 106 ? "m" : "j") + std::to_string(joint->joint_no) + "_";
    const auto macro = ucmdRead<db_macro_c_tag>(id);
    return macro ? "m" + std::to_string(macro->joint_no) + "_" : std::string();
}

// Of a connection, detail or macro: what its dialog told and the records of its call have no place for, such as its position.
bool findOwnValue(int id, const std::string& name, qz_attribute_t& out) {
    const auto joint = ucmdRead<db_joint_c_tag>(id);
    const auto macro = ucmdRead<db_macro_c_tag>(id);
    // Past this line one of the two records exists, which the choice in the next statement relies
    // on, and the name has a place in AttributeBlock_c.
    if ((!joint && !macro) || AttributeBlock_c::PositionOf(name) < 0) return false;
    const model::store::Value_t value = (joint ? joint->attributes : macro->attributes).Get(name);
    const auto* whole = std::get_if<int32_t>(&value);
    const auto* real = std::get_if<double>(&value);
    const auto* text = std::get_if<std::string>(&value);
    // A value still at its unset mark counts as absent and leaves out untouched, while a real 0
    // passes.
    if ((whole && *whole == UnsetInteger) || (real && *real == UnsetDouble) || (text && text->empty())) return false;
    out.Set(out.name, name);
    out.Set(out.owner, id);
    // The kind is the position of the alternative in Value_t, so reordering that variant would
    // change the kinds that callers receive.
    out.Set(out.kind, int(value.index()));
    out.Set(out.text, text ? *text : std::string());
    out.Set(out.number, whole ? *whole : real ? *real : 0);
    return true;
}

// Compares the name exactly as sent, without the cut and the prefix of ucmd_get_attribute_value,
// so "j144_X" and "X" are two attributes here.
bool hasAttribute(const qz_attribute_t& sent) {
    const std::vector<model::AttributeRow_s> rows = models().GetAttributes(sent.Get(sent.owner));
    return std::ranges::count(rows, sent.Get(sent.name), &model::AttributeRow_s::name) > 0;
}

// Serves both update and insert, so the callers must settle beforehand whether the row has to
// exist.
bool store(const qz_attribute_t& sent) {
    const model::AttributeRow_s row{sent.Get(sent.name), sent.Get(sent.kind), sent.Get(sent.text), sent.Get(sent.number), 0,
                                    sent.Get(sent.owner)};
    // Adding a half centres the int range on zero: 2147483647 and -2147483648 both end at a
    // distance of 2147483647.5, below the limit of 2147483648, and one step further either way
    // fails. NaN fails as well, since its comparison is false. Types other than 0, 1 and 2 are
    // refused.
    const bool isSound = row.type == 0   ? std::abs(row.number + 0.5) < std::numeric_limits<int>::max() + 1.0
                         : row.type == 1 ? std::isfinite(row.number)
                                         : row.type == 2;
    return isSound && models().UpdateAttribute(row);
}

// Runs after a successful change. An attribute that bears on numbering touches its owner; failing
// that, the owner is redrawn if the view is coloured by this attribute.
void ucmdAttributeChanged(int owner, const std::string& name) {
    constexpr int types[] = {DB_PART, DB_ASSEMBLY, DB_COMPONENT, DB_REBAR, DB_SURFACING};
    if (!std::ranges::count(types, models().dbGetObjectType(owner))) return;
    const environment::envAttributes_c* definitions = environment::Attributes();
    // FixedMainView is judged by the owner, other names by the attribute definitions. Without
    // definitions a name counts as no numbering attribute, and the colouring is still tested.
    if (name == "FixedMainView" ? models().IsMainViewAttributeUsed(owner) : definitions && definitions->IsNumbering(name))
        models().db_touch_object_Interface(owner, 1);
    else if (std::string colouring, value; drGetColorByUserAttribute(colouring, value) && colouring == name)
        io_plot_object(owner, nullptr);
}

// Gives isDone back unchanged so that a command can end with it. The change itself is made while
// the arguments are evaluated, hence before the owner is touched or redrawn.
int tell(bool isDone, const char* deed, const qz_attribute_t& sent) {
    if (isDone)
        ucmdAttributeChanged(sent.Get(sent.owner), sent.Get(sent.name));
    else
        std::printf("%s attribute failed: %s\n", deed, sent.Get(sent.name).c_str());
    return isDone;
}

}  // namespace

int ucmd_select_object(int id, qz_object_t& out) {
    const std::optional<db_object_s> object = ucmdRead<db_object_s>(id);
    // A hidden object is answered like an unknown id, and out stays as it was.
    if (!object || ucmdIsHidden(id)) return ucmdFailed("ucmd_select_object");
    out.Set(out.id, id);
    out.Set(out.type, models().dbGetObjectType(id));
    out.Set(out.phase, object->phase);
    out.Set(out.lot, object->lot);
    out.Set(out.father, object->father);
    out.Set(out.selectType, object->selectType);
    out.Set(out.flags, int(object->flags));
    out.Set(out.modification, object->modification);
    out.Set(out.assembly, object->assembly);
    out.Set(out.created, double(models().GetCreationTime(id)));
    out.Set(out.modified, double(models().GetModificationTime(id)));
    return 1;
}

int ucmd_get_object_type(int id, int& type) { return type = models().GetObjectType(id); }

int ucmd_get_object_modification_id(int id) {
    const std::optional<db_object_s> object = ucmdRead<db_object_s>(id);
    // Negative counts are raised to 0, which keeps -1 free for an id that cannot be read.
    return object ? std::max(object->modification, 0) : -1;
}

int ucmdGetObjectCreationTime(int id, int& created, int& modified) {
    // Id 0 returns before either output is written. Otherwise both are written, and the answer is
    // a sum: 3 when both times are known, 2 when just the modification time is.
    if (!id) return 0;
    created = int(models().GetCreationTime(id));
    modified = int(models().GetModificationTime(id));
    return (created ? 1 : 0) + (modified ? 2 : 0);
}

int ucmdGetObjectGuid(int id, std::span<char> out, int size) {
    std::string guid = models().GetGuidText(id);
    if (guid.empty()) return 0;
    // The external GUID is cut to the length of the model's own text, so it cannot outgrow the
    // space reckoned from that length below.
    if (const auto foreign = ucmdRead<db_reference_s>(id); foreign && !foreign->externalGuid.empty())
        guid = foreign->externalGuid.substr(0, guid.size());
    // The extra character is for the end of the text; size can make the span shorter still.
    PutText(ucmdFirst(out, std::min(size, int(guid.size()) + 1)), guid);
    return 1;
}

int ucmdSetObjectGuid(int id, const char* guid) { return models().SetGuid(id, guid); }

// An unreadable id gives the assembly of a default record, and ucmd_get_assembly_primary_part
// passes that on to GetMainPart.
int ucmdGetAssemblyId(int id) { return ucmdRead<db_object_s>(id).value_or(db_object_s()).assembly; }
int ucmd_get_assembly_primary_part(int id) { return models().GetMainPart(ucmdGetAssemblyId(id)); }

static int selectAssembly(int id, qz_assembly_t& out) {
    const std::optional<db_assembly_s> assembly = ucmdRead<db_assembly_s>(id);
    if (!assembly) return ucmdFailed("xc_select_assembly");
    out.Set(out.id, id);
    out.Set(out.type, assembly->type);
    out.Set(out.name, assembly->name);
    out.Set(out.prefix, assembly->series.prefix);
    out.Set(out.start, assembly->series.start);
    out.Set(out.position, assembly->number.number);
    return 1;
}

int ucmd_xc_select_assembly(int id, qz_assembly_t& out) {
    // Captures out by reference, so it prints the record as it stands when ucmdTraced calls it.
    const auto print = [&] {
        std::printf("assembly_id: %d\nid: %d\nobj_type: %d\nprefix: %s\nname: %s\nstart_no: %d\npos_no: %d\n", id, out.Get(out.id),
                    out.Get(out.type), std::string(out.Get(out.prefix)).c_str(), std::string(out.Get(out.name)).c_str(), out.Get(out.start),
                    out.Get(out.position));
    };
    return ucmdTraced("xc_select_assembly", print, [&] { return selectAssembly(id, out); });
}

// The answer is 1 whatever text comes back, an empty one included.
int ucmd_get_object_position_number(int id, int kind, int option, std::span<char> out) {
    PutText(out, drawings::Drawings_i::Get(0)->GetPositionText(id, kind, option));
    return 1;
}

int ucmd_numbering_up_to_date(int id) { return models().IsNumbered(id); }

int ucmdComparePartsOrAssemblies(int a, int b) {
    const int type = models().dbGetObjectType(a);
    // Objects of different types, or of a type that is neither part nor assembly, are unlike
    // without any comparison.
    if ((type != DB_PART && type != DB_ASSEMBLY) || models().dbGetObjectType(b) != type) return 0;
    numbering::Settings_s settings;
    dia_get_numbering_settings(settings);
    // Set after the dialog's settings are fetched, so that these two values are the ones the
    // comparison sees.
    settings.comparison = true;
    settings.freeAttributes = numGetFreeAttributes();
    numComparisonResult_s result;
    // Alike means that the comparison ran and reported nothing: no flags, and both parts of the
    // result empty.
    return models().CompareObjects(settings, std::array{a, b}, result) && !result.flags && result.first.empty() && result.second.empty();
}

int ucmd_get_object_value_double(int id, const char* name, double& out) {
    const std::optional<ReportValue_s> value = reportValue(id, name);
    // Without a value, out keeps what the caller had in it; the int and string forms do the same.
    if (value) out = value->type == 0 ? value->integer : value->number;
    return value.has_value();
}

int ucmd_get_object_value_int(int id, const char* name, int& out) {
    const std::optional<ReportValue_s> value = reportValue(id, name);
    // A double is cut towards zero: 12.9 gives 12 and -12.9 gives -12. Converting one beyond the
    // int range, or NaN, would be undefined, so those fall back to the integer member.
    if (value) out = value->type == 1 && std::abs(value->number) < std::numeric_limits<int>::max() ? int(value->number) : value->integer;
    return value.has_value();
}

int ucmd_get_object_value_string(int id, const char* name, std::span<char> out) {
    const std::optional<ReportValue_s> value = reportValue(id, name);
    if (value) PutText(out, value->text);
    return value.has_value();
}

int ucmd_get_object_values(int id, int count, std::span<const std::array<char, 80>> names, std::span<qz_object_value_t> values) {
    // Both spans are measured before the loop indexes them, and a refusal leaves values unwritten.
    if (count < 1 || count > 10 || !ucmdHolds(names, count) || !ucmdHolds(values, count)) return 0;
    for (int i = 0; i < count; ++i) {
        // Emptied first, so a name without a value leaves no remains of an earlier call. The other
        // names are still answered, and found tells the entries apart.
        qz_object_value_t& out = values[i] = {};
        const std::optional<ReportValue_s> value = reportValue(id, std::string(TextIn(names[i])));
        if (!value) continue;
        out.Set(out.found, 1);
        if (value->type == 0) out.Set(out.integer, value->integer);
        if (value->type == 1) out.Set(out.number, value->number);
        if (value->type == 2) out.Set(out.text, value->text.substr(0, 79));
    }
    return 1;
}

int ucmd_get_attribute_value(const char* name, int id, qz_attribute_t& out) {
    // The name is cut, prefixed and cut again: for joint 144 "ReinforcementLengthMax" is sought as
    // "ReinforcementLength" and as "j144_ReinforcementL".
    const std::string bare = std::string(name).substr(0, longestName), prefixed = (prefixOf(id) + bare).substr(0, longestName);
    int found = 0;
    for (const model::AttributeRow_s& row : models().GetAttributes(id)) {
        // The search goes on after a match, so when both spellings are stored the later row is the
        // one left in out.
        if (row.name != bare && row.name != prefixed) continue;
        out.Set(out.row, row.row);
        out.Set(out.name, row.name);
        out.Set(out.owner, row.owner);
        out.Set(out.kind, row.type);
        out.Set(out.text, row.text);
        out.Set(out.number, row.number);
        out.Set(out.access, row.access);
        found = 1;
    }
    // Stored rows win; the values of the dialog are asked for just when no row matched, and by the
    // name without prefix.
    return found || findOwnValue(id, bare, out);
}

// The existence test must come first, because store would also write a row that is not there yet.
int ucmd_update_attribute(const qz_attribute_t& sent) { return tell(hasAttribute(sent) && store(sent), "Update", sent); }

int ucmd_insert_attribute(const qz_attribute_t& sent) {
    return tell(hasAttribute(sent) ? ucmd_update_attribute(sent) : store(sent), "Insert", sent);
}

int ucmd_delete_attribute(const qz_attribute_t& sent) {
    // Deleting an attribute that is not there counts as a failure and is printed as one.
    return tell(hasAttribute(sent) && models().RemoveAttribute(sent.Get(sent.owner), sent.Get(sent.name)), "Delete", sent);
}

RPC_COMMAND(ucmd_select_object);
RPC_COMMAND(ucmd_get_object_type);
RPC_COMMAND(ucmd_get_object_modification_id);
RPC_COMMAND(ucmdGetObjectCreationTime);
RPC_COMMAND(ucmdGetObjectGuid);
RPC_COMMAND(ucmdSetObjectGuid);
RPC_COMMAND(ucmdGetAssemblyId);
RPC_COMMAND(ucmd_get_assembly_primary_part);
RPC_COMMAND(ucmd_xc_select_assembly);
RPC_COMMAND(ucmd_get_object_position_number);
RPC_COMMAND(ucmd_numbering_up_to_date);
RPC_COMMAND(ucmdComparePartsOrAssemblies);
RPC_COMMAND(ucmd_get_object_value_double);
RPC_COMMAND(ucmd_get_object_value_int);
RPC_COMMAND(ucmd_get_object_value_string);
RPC_COMMAND(ucmd_get_object_values);
RPC_COMMAND(ucmd_get_attribute_value);
RPC_COMMAND(ucmd_update_attribute);
RPC_COMMAND(ucmd_insert_attribute);
RPC_COMMAND(ucmd_delete_attribute);
