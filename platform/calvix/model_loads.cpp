// Loads as they act, and design values of the parts.

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <set>
#include <sstream>

#include "calvix/state.h"
#include "geometry/vector_math.h"

namespace analysis {

// Loads are spread over the frame once for each frame revision, and the accessors below read this
// list by position. Frame() is called before the revisions are compared, so that a frame it renews
// is noticed here. The reference and the positions hold only until the loads are spread again.
const std::vector<Load_s>& AnalysisModel_i::Data_s::Loads() {
    const Frame_s& now = Frame();
    if (loadsRevision != frameRevision) {
        loads = spreadLoads(now, Read().loads, WeightGroup());
        loadsRevision = frameRevision;
    }
    return loads;
}

const Ids_t& AnalysisModel_i::Data_s::LaterLoads() {
    constexpr int ofAll = 1, onlyParts = 3;
    const Frame_s& now = Frame();
    if (laterLoadsRevision == frameRevision) return laterLoads;
    // Set before the early returns, so that an empty answer is remembered as well.
    laterLoadsRevision = frameRevision;
    laterLoads.clear();
    const db_analysis_model_s& model = Read();
    if (model.creationMethod == ofAll || model.creationMethod == onlyParts) return laterLoads;
    Ids_t later;
    // The binary search relies on the model's load ids being sorted, an order that insertion into
    // them has to keep.
    for (const int type : {DB_POINT_LOAD, DB_LINE_LOAD, DB_AREA_LOAD, DB_UNIFORM_LOAD, DB_TEMPERATURE_LOAD})
        std::ranges::copy_if(db().Ids(type), std::back_inserter(later),
                             [&](int id) { return IsLater(id) && !std::ranges::binary_search(model.loads, id); });
    // The ids were gathered type by type, so they are in order only within each type.
    std::ranges::sort(later);
    if (!later.empty()) laterLoads = loadsOn(now, later);
    return laterLoads;
}

// A load on a node belongs to the parts of all bars that meet there, and a bar can name two parts,
// with 0 for none. A part may appear more than once; both callers collect into sets. The frame is
// read as it stands, so Loads() has to run first.
Ids_t AnalysisModel_i::Data_s::PartsUnder(const Load_s& load) {
    Ids_t parts;
    const auto addPartsOf = [&](int bar) {
        const Bar_s& of = frame.bars[static_cast<size_t>(bar)];
        parts.insert(parts.end(), {of.part, of.twin});
    };
    if (load.kind == LOAD_NODE)
        std::ranges::for_each(frame.nodes[static_cast<size_t>(load.object)].bars, addPartsOf);
    else if (load.ActsOnFrame())
        addPartsOf(load.object);
    std::erase(parts, 0);
    return parts;
}

const std::map<int, std::set<int>>& AnalysisModel_i::Data_s::LoadsOfParts() {
    const std::vector<Load_s>& now = Loads();
    // This index follows the revision of the loads, not that of the frame, because Loads() has
    // just brought them up to date. Loads without a record of their own, with load 0, are left
    // out.
    if (loadsOfPartsRevision != loadsRevision) {
        loadsOfParts.clear();
        for (const Load_s& load : now)
            if (load.load)
                for (const int part : PartsUnder(load)) loadsOfParts[part].insert(load.load);
        loadsOfPartsRevision = loadsRevision;
    }
    return loadsOfParts;
}

namespace {

// Ids are positions plus one, so id 3 is loads[2]. An id out of range and a load of another kind
// both give null, which the getters turn into false.
const Load_s* loadOf(const std::vector<Load_s>& loads, int id, std::initializer_list<int> kinds) {
    const Load_s* load = id < 1 || id > static_cast<int>(loads.size()) ? nullptr : &loads[static_cast<size_t>(id - 1)];
    return load && std::ranges::count(kinds, load->kind) ? load : nullptr;
}

// Clears the whole record first, so that fields which a getter doesn't fill keep no values from an
// earlier call.
template <class T>
void head(T& to, const Load_s& from, int object) {
    to = {};
    to.group = from.group;
    to.object = object;
    to.load = from.load;
    to.code = from.kind;
}

}  // namespace

// The ids are positions in the whole list plus one, not in the loads of this type: if only the
// second and fifth match, the result is {2, 5}.
Ids_t AnalysisModel_i::GetDecomposedLoads(int type) {
    const std::vector<Load_s>& loads = data->Loads();
    Ids_t ids;
    for (size_t i = 0; i < loads.size(); ++i)
        if (loads[i].kind == type) ids.push_back(static_cast<int>(i) + 1);
    return ids;
}

bool AnalysisModel_i::GetNodeLoad(int id, NodeLoad_s& load) {
    const Load_s* found = loadOf(data->Loads(), id, {LOAD_NODE});
    if (!found) return false;
    // The load names its node by place in the frame, and callers get the id. The frame can be read
    // directly, as Loads() has just called Frame().
    head(load, *found, data->frame.nodes[static_cast<size_t>(found->object)].id);
    load.force = found->force;
    load.moment = found->moment;
    return true;
}
bool AnalysisModel_i::GetBarLoad(int id, BarLoad_s& load) {
    const Load_s* found = loadOf(data->Loads(), id, {LOAD_BAR, LOAD_MEMBER});
    if (!found) return false;
    head(load, *found, data->frame.bars[static_cast<size_t>(found->object)].id);
    load.a = found->from;
    load.b = found->to;
    load.forceA = found->force;
    load.forceB = found->forceTo;
    load.momentA = found->moment;
    return true;
}
bool AnalysisModel_i::GetAreaLoad(int id, AreaLoad_s& load) {
    const Load_s* found = loadOf(data->Loads(), id, {LOAD_AREA, LOAD_SURFACE});
    if (!found) return false;
    // An area load names no object, so it gets 0.
    head(load, *found, 0);
    load.polygon = found->polygon;
    // The load has one force, which is repeated for each corner of the polygon.
    load.forces.assign(found->polygon.size(), found->force);
    return true;
}
bool AnalysisModel_i::GetTemperatureLoad(int id, TemperatureLoad_s& load) {
    const Load_s* found = loadOf(data->Loads(), id, {LOAD_TEMPERATURE});
    if (!found) return false;
    head(load, *found, data->frame.bars[static_cast<size_t>(found->object)].id);
    load.change = found->change;
    load.differenceY = found->acrossY;
    load.differenceZ = found->acrossZ;
    load.strain = found->strain;
    return true;
}
bool AnalysisModel_i::GetSelfWeightLoad(int id, SelfWeightLoad_s& load) {
    const Load_s* found = loadOf(data->Loads(), id, {LOAD_SELF_WEIGHT});
    if (!found) return false;
    const Bar_s& bar = data->frame.bars[static_cast<size_t>(found->object)];
    head(load, *found, bar.id);
    // The mean force times the length it covers. With 2 and 4 from 0.25 to 0.75 of a bar 4 long,
    // that is 3 * (0.5 * 4) = 6.
    load.force = (found->force + found->forceTo) / 2 * ((found->to - found->from) * bar.Length());
    return true;
}

Ids_t AnalysisModel_i::GetLoadItems(int id) {  // parts that take the load
    std::set<int> parts;
    for (const Load_s& load : data->Loads())
        if (load.load == id)
            for (const int part : data->PartsUnder(load)) parts.insert(part);
    return {parts.begin(), parts.end()};
}

// Design values
// ----------------------------------------------------------------------------------------------------------------------------------------------

bool AnalysisModel_i::HoldsList(int parameter) {
    // The first of these classes whose design code describes the parameter decides, even if a
    // later one would describe it otherwise.
    for (const int cls : {1, 2, 5}) {
        Parameter_s description;
        if (Analysis_i::Get()->GetParameterDescription(GetEngine(), GetDesignCodeName(cls), parameter, description))
            return description.kind >= 6;
    }
    return false;
}
std::vector<double> AnalysisModel_i::GetPartList(int part, int parameter) {
    const auto* found = db().Get<db_analysis_part_s>(FindPart(part));
    std::vector<double> list;
    // Without a part this iterator belongs to no map, so found must be tested before it is
    // compared or read.
    const auto value = found ? found->designValues.find(parameter) : std::map<int, double>::const_iterator();
    // A list is kept as text, and the design value is only the number by which that text is found.
    if (std::string text; found && value != found->designValues.end() && ValueToText(static_cast<int>(value->second), text)) {
        std::istringstream numbers(text);
        // Reading ends at the first piece that is no number; what came before it is kept.
        for (double one = 0; numbers >> one;) list.push_back(one);
    }
    return list;
}
double AnalysisModel_i::ListToValue(std::span<const double> list) {
    std::string text;
    char number[32];
    for (const double one : list) {
        // Ten significant digits are kept, with a blank between numbers: 1.5 and 2 become "1.5 2",
        // which GetPartList can split again.
        std::snprintf(number, sizeof number, "%.10g", one);
        text += (text.empty() ? "" : " ") + std::string(number);
    }
    return TextToValue(text);
}
bool AnalysisModel_i::StorePartValue(int part, int parameter, double value) { return StoreObjectValue(FindPart(part), parameter, value); }
// Takes the id of an analysis part, a bar, a member or an area and gives the analysis part behind
// it, or 0. A member leads there through its bar.
int AnalysisModel_i::Data_s::PartOf(int id) {
    if (db().Get<db_analysis_part_s>(id)) return id;
    const Frame_s& now = Frame();
    int bar = now.Bar(id);
    if (const int member = now.Member(id); member >= 0) bar = now.members[static_cast<size_t>(member)].bar;
    if (bar >= 0) return now.bars[static_cast<size_t>(bar)].analysisPart;
    const int area = now.Area(id);
    return area < 0 ? 0 : now.areas[static_cast<size_t>(area)].analysisPart;
}
bool AnalysisModel_i::GetDesignValues(int id, std::map<int, double>& values) {
    const auto* found = db().Get<db_analysis_part_s>(data->PartOf(id));
    // Other models have analysis parts too, and theirs aren't answered for here.
    if (!found || found->analysisModel != GetId()) return false;
    values = found->designValues;
    return true;
}
bool AnalysisModel_i::StoreObjectValue(int id, int parameter, double value) {
    const auto* found = db().Get<db_analysis_part_s>(data->PartOf(id));
    if (!found || !std::isfinite(value)) return false;
    // To be read before the update, which moves the revision of the sources on. If both stood at
    // 41 and the update leads to 42, the frame is marked 42 and needn't be built again.
    const bool isFrameKnown = data->frameRevision == sourcesRevision();
    db_analysis_part_s part = *found;
    part.designValues[parameter] = value;
    if (!db().Update(part)) return false;
    if (isFrameKnown) data->frameRevision = sourcesRevision();  // these values leave it as it is
    return true;
}
// The buckling lengths of each member, for which the codes have parameters: 4 about its y axis, 5 about z.
bool AnalysisModel_i::GetPartDesignParameter(int part, int group, int index, std::vector<std::pair<int, double>>& values,
                                             std::string& name) {
    constexpr std::string_view keys[] = {"albl_Buckling_length_y", "albl_Buckling_length_z"};
    const auto* found = db().Get<db_analysis_part_s>(FindPart(part));
    // Indices 4 and 5 select the keys at 0 and 1, so the range must be checked before they are
    // used.
    if (!found || group || index < 4 || index > 5) return false;
    for (const auto& [id, metres] : found->designValues)
        for (const int cls : {1, 2, 5}) {
            Parameter_s parameter;
            if (!Analysis_i::Get()->GetParameterDescription(GetEngine(), GetDesignCodeName(cls), id, parameter)) continue;
            if (parameter.nameKey != keys[index - 4]) continue;
            // Each member gets the length of the whole part in millimetres: 3.2 becomes 3200. The
            // values are appended to what the caller has in the list.
            for (const int member : GetPartMembers(part)) values.emplace_back(member, metres * 1000);
            name = parameter.nameKey;
            return true;
        }
    return false;
}

}  // namespace analysis
