/*
 * Answers a named attribute of a model object from tables of getters, one table for each content.
 * Ask tries the table of the content, those chained behind it and then the common one; a dotted
 * name that none of them answers is resolved by asking for the related object and handing it the
 * rest. GetReportValue finds the content from the record, GetContentValue is told it by name, and
 * both round numbers with clean. The remaining functions give user attributes, history entries,
 * type names and member lists.
 */
#include "corpa/inquire/query.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "corpa/inquire/content_value.h"
#include "corpa/inquire/fields.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bars.h"
#include "corpa/records/assembly.h"
#include "corpa/records/rebar.h"
#include "corpa/records/schedule.h"
#include "corpa/records/service_records.h"

namespace model::inquire {

using namespace objects;

namespace {

// The order matters to ContentOf, which takes the first entry whose describes accepts the record.
const std::vector<const Content_s*>& contents() {
    static const std::vector<const Content_s*> all = [] {
        std::vector<const Content_s*> list = {&PartContent(), &AssemblyContent(), &CastUnitContent()};
        for (const auto& some : {ConnectorContents(), ReinforcementContents(), OtherContents()})
            list.insert(list.end(), some.begin(), some.end());
        return list;
    }();
    return all;
}

const Content_s* contentNamed(std::string_view name) {
    const auto found = std::ranges::find(contents(), name, &Content_s::name);
    return found == contents().end() ? nullptr : *found;
}

Get_t find(const Content_s& content, std::string_view name) {  // tables are asked for each field of each row of a report
    // Each table is filled at the first question to its content and keyed by the address of that
    // content. The keys merely view the field names, so contents and fields have to outlive the
    // tables. If a name occurs twice, emplace keeps the first getter.
    static std::unordered_map<const Content_s*, std::unordered_map<std::string_view, Get_t>> tables;
    auto& table = tables[&content];
    if (table.empty())
        for (const Field_s& field : content.fields) table.emplace(field.name, field.get);
    const auto found = table.find(name);
    return found == table.end() ? nullptr : found->second;
}

// An exact field ends the search even if it has no value. Otherwise "A.B" is tried as the field
// "A.", dot included, whose getter still receives the full name and can read the rest from it.
Answer_t askOne(const Content_s& content, const Asked_s& asked) {
    if (const Get_t get = find(content, asked.name)) return get(asked);
    if (const size_t point = asked.name.find('.'); point != std::string_view::npos)
        if (const Get_t get = find(content, asked.name.substr(0, point + 1))) return get(asked);
    if (content.other)
        if (const Answer_t answer = content.other(asked)) return answer;
    return std::nullopt;
}

bool isLongName(const Content_s& content, std::string_view name) {  // "NUT_WEIGHT" is the WEIGHT of nuts
    return std::ranges::any_of(content.longer, [&](std::string_view start) { return name.starts_with(start); });
}

// Exact fields count here, but not names served by a dotted start or by other. For those, a
// missing value lets Ask go on to the next table.
bool knows(const Content_s& content, std::string_view name) { return find(content, name) != nullptr; }

}  // namespace

Answer_t Ask(const Content_s& content, const Asked_s& asked) {
    for (const Content_s* one = &content; one; one = one->next) {
        if (const Answer_t answer = askOne(*one, asked)) return answer;
        if (knows(*one, asked.name)) return std::nullopt;  // no value: others mean something else by the name
        // With a start of "NUT_", "NUT_WEIGHT" is asked again as "WEIGHT" in this same table. If
        // the shortened name is no field here, the search goes on along the chain.
        for (const std::string_view start : one->longer)
            if (asked.name.starts_with(start) && knows(*one, asked.name.substr(start.size())))
                return askOne(*one, {asked.id, asked.record, asked.name.substr(start.size()), asked.arg, asked.options});
    }
    if (const Answer_t answer = askOne(CommonContent(), asked)) return answer;
    const size_t point = asked.name.find('.');
    if (point == std::string_view::npos) return std::nullopt;

    // "MAINPART.PROFILE": the related object answers the rest.
    const std::string_view relation = asked.name.substr(0, point), rest = asked.name.substr(point + 1);
    if (relation == "PROJECT") return Ask(*contentNamed("PROJECT"), {asked.id, asked.record, rest, asked.arg, asked.options});
    // In "SECONDARY_2" the last character that is no digit is the underscore at 9, so number is 10
    // and the relation is asked as "SECONDARY" with 2 as its argument. Digits without an
    // underscore before them stay part of the name. For digits alone npos + 1 gives 0, which the
    // next line rules out.
    const size_t number = relation.find_last_not_of("0123456789") + 1;  // "SECONDARY_2"
    const bool numbered = number < relation.size() && number > 0 && relation[number - 1] == '_';
    // The relation holds no dot, so this inner call cannot get as far as another relation.
    const Answer_t other = Ask(content, {asked.id, asked.record, numbered ? relation.substr(0, number - 1) : relation,
                                         numbered ? std::atoi(std::string(relation.substr(number)).c_str()) : asked.arg, asked.options});
    // Only an int32_t is followed as an id; a text or a double ends the search.
    const int32_t* id = other ? std::get_if<int32_t>(&*other) : nullptr;
    // An object that gives itself as its relation gets no answer, and neither does an id without a
    // row.
    const store::Object_s* row = id && *id != asked.id ? objects::find(*id) : nullptr;
    const Content_s* next = row ? relation == "CAST_UNIT" ? &CastUnitContent() : ContentOf(*row->record) : nullptr;
    if (!row) return std::nullopt;
    // The argument was meant for the relation, so the related object starts from 0. Each step
    // drops the front of the name, which bounds the depth of chains such as "A.B.C".
    return Ask(next ? *next : CommonContent(), {*id, *row->record, rest, 0, asked.options});
}

// Assemblies and reinforcement are sorted out first, since their content depends on the kind and
// not just on the class. Null means that no content describes the record; callers then fall back
// on the common one or report no type.
const Content_s* ContentOf(const store::Record_s& record) {
    if (const auto* assembly = dynamic_cast<const db_assembly_s*>(&record))
        return assembly->kind == ASSEMBLY_STEEL ? &AssemblyContent() : &CastUnitContent();
    if (const auto* rebar = dynamic_cast<const db_rebar_s*>(&record))
        return contentNamed(IsMesh(*rebar) ? "MESH" : rebar->kind == 3 ? "STRAND" : "REBAR");
    if (record.type == DB_PROJECT) return contentNamed("PROJECT");
    const auto found = std::ranges::find_if(contents(), [&](const Content_s* one) { return one->describes && one->describes(record); });
    return found == contents().end() ? nullptr : *found;
}

}  // namespace model::inquire

using namespace model;
using namespace model::inquire;

namespace {

// To twelve digits: the noise of where a body stands must not decide how 7200 or a half is rounded or cut off.
Answer_t clean(Answer_t answer) {
    double* number = answer ? std::get_if<double>(&*answer) : nullptr;
    if (number && *number != 0 && std::isfinite(*number)) {
        // For 7199.9999999999991 the logarithm rounds down to 3 and the scale is 10^8, which
        // leaves eight decimals and gives 7200. Zero is kept out above because it has no
        // logarithm.
        const double scale = std::pow(10, 11 - std::floor(std::log10(std::abs(*number))));
        // For extremely small numbers the scale overflows to infinity and the result is not
        // finite; the number then stays as it was.
        if (const double rounded = std::round(*number * scale) / scale; std::isfinite(rounded)) *number = rounded;
    }
    return answer;
}

Answer_t ask(std::string_view contentName, int id, std::string_view name, int arg, const QueryOptions_s& options) {
    static const db_object_s none;  // the project and the history answer also for objects that are gone
    const Content_s* content = contentNamed(contentName);
    const store::Object_s* row = objects::find(id);
    // A content with describes demands an existing object that it accepts, so asking for the wrong
    // type gives no value.
    if (!content || (content->describes && (!row || !content->describes(*row->record)))) return std::nullopt;
    const std::shared_ptr<const store::Record_s> record = row ? row->record : nullptr;  // stays while it is asked
    return clean(Ask(*content, {id, record ? *record : none, name, arg, options}));
}

}  // namespace

// Needs an existing object, even for names that the project would answer. On false, value is left
// untouched.
bool ObjectInquiry_i::GetReportValue(int id, const std::string& name, Value_t& value) {
    const store::Object_s* row = objects::find(id);
    if (!row) return false;
    const std::shared_ptr<const store::Record_s> record = row->record;
    const Content_s* content = ContentOf(*record);
    static const QueryOptions_s usual;
    Answer_t answer = Ask(content ? *content : CommonContent(), {id, *record, name, 0, usual});
    // The second try is for names with one of the long starts: "NUT_WEIGHT" gets it, while a plain
    // "WEIGHT" without a value stays empty and does not turn into that of the nuts.
    if (!answer)  // reports list nuts, washers and holes in rows of their own; a filter asks the bolts
        for (const Content_s* one : contents())
            if (one != content && one->describes && one->describes(*record) && isLongName(*one, name))
                answer = Ask(*one, {id, *record, name, 0, usual});
    answer = clean(std::move(answer));
    if (!answer) return false;
    value = *answer;
    return true;
}

Answer_t model::GetContentValue(std::string_view content, int id, std::string_view name, int arg, const QueryOptions_s& options) {
    return ask(content, id, name, arg, options);
}

// Gives the value as stored, without the rounding of clean. No object and no such attribute look
// the same to the caller.
Answer_t model::GetUserAttribute(int id, std::string_view name) {
    const store::Object_s* row = objects::find(id);
    const Value_t* value = row ? row->Attribute(name) : nullptr;
    return value ? Answer_t(*value) : std::nullopt;
}

Answer_t model::GetHistoryEntryValue(int id, int entry, std::string_view name) { return HistoryEntry(id, entry, name); }

// The pointer leads into the name held by the content, so the caller must not free it.
const char* model::GetContentType(int id) {
    const store::Object_s* row = objects::find(id);
    const Content_s* content = row ? ContentOf(*row->record) : nullptr;
    return content ? content->name.data() : nullptr;
}

Ids_t model::GetListedMembers(int id) {
    // The objects of a hierarchy node are returned as they are; connectors are added for
    // assemblies alone.
    if (const auto* node = objects::read<db_hierarchic_s>(id)) return node->objects;
    Model_i& model = *Model_i::Get();
    Ids_t members = model.GetAssemblyService()->GetAssemblyObjects(id, 1, 0);
    // The count is fixed before the loop, because connectors are appended to the list being walked
    // and must not be searched for connectors themselves. Access by index stays valid when the
    // list grows.
    for (size_t i = 0, own = members.size(); i < own; ++i)
        for (const Ids_t& connectors : {model.GetBolts(members[i]), model.GetWelds(members[i])})
            for (const int connector : connectors) {
                // A connector with an assembly of its own is left out here.
                if (model.GetAssemblyOf(connector)) continue;
                const Ids_t parts = model.GetConnection(connector).parts;
                // Listed with its first part alone, so that it appears once: a bolt through parts
                // 7 and 9 is added at 7 and passed over at 9. If 7 is not a member, it is not
                // listed at all.
                if (!parts.empty() && parts[0] == members[i]) members.push_back(connector);
            }
    return members;
}
