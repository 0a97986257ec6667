/*
 * Builds an exchange model out of an analysis frame and writes it as a STEP file, either IFC4 or
 * CIS/2, and reads CIS/2 files back into the same kind of model. Export is the main path:
 * exchangeOf turns frame, loads and sections into one Exchange_s, simplifiedIn notes what the
 * format drops, and a writer class then walks the model and adds entities to its STEP output.
 * Nodes, members, cases and sections refer to each other by their index in the vectors of the
 * model, so these must keep their order once an index has been handed out. Writers create an
 * entity before the ones that refer to it, and pass identifiers around as plain integers, where 0
 * stands for no entity.
 */
#include "calvix/exchange.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <map>
#include <nlohmann/json.hpp>
#include <numeric>
#include <set>
#include <tuple>

#include "calvix/engine_input.h"
#include "calvix/generation.h"
#include "calvix/partial_releases.h"
#include "calvix/plates.h"
#include "calvix/state.h"
#include "corpa/model/model.h"
#include "corpa/objects/profile_data.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "fundora/log.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "indexa/profile_manager.h"
#include "intakor/step.h"

using step::Entity_s, step::Value_s;

namespace analysis {

// Returns the index of the node at this point and adds one if there is none. Coordinates are
// rounded to tenths of a unit to make the map key: 100.04 and 99.96 both give 1000 and so share a
// node.
int Exchange_s::NodeAt(const Vector_c& p) {
    // The size is taken before the push below, so a new entry holds exactly the index its node is
    // about to get.
    const auto [place, isNew] =
        places.try_emplace({std::llround(p.x * 10), std::llround(p.y * 10), std::llround(p.z * 10)}, static_cast<int>(nodes.size()));
    // The node keeps the position of the first point that fell on this key; later points do not
    // move it.
    if (isNew) nodes.push_back({p});
    return place->second;
}

namespace {

// Turns identifier 0 into an empty value, which lets callers pass optional entities such as
// supports or axes without a branch of their own.
Value_s ref(int id) { return id ? Value_s::MakeReference(id) : Value_s(); }
Value_s list(std::vector<Value_s> values) { return Value_s(std::move(values)); }

// Identifiers of 128 bits as these files write them, made of any text
std::string keyOf(const std::string& text) {
    // The 64 characters in the order that IFC prescribes for its compressed identifiers, so each
    // one stands for a number of six bits. The order is part of the format and must not change.
    constexpr char letters[] = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz_$";
    // Two halves start from different seeds and then run over the same text. The result depends on
    // the text alone, so exporting an unchanged model again yields the same identifiers.
    uint64_t half[2] = {1469598103934665603u, 1099511628211u * 31};
    for (uint64_t& h : half)
        for (const char c : text) {
            // The cast keeps bytes above 127 from being sign-extended, which would make the key
            // depend on whether char is signed on the platform.
            h = (h ^ static_cast<unsigned char>(c)) * 1099511628211u;
            h ^= h >> 29;
        }
    // The first of the 22 characters takes two bits, so it is 0, 1, 2 or 3, as IFC asks of its
    // identifiers. The loop adds the other 21: eleven from the first half and ten from the second.
    std::string key(1, letters[half[0] >> 62]);
    for (int i = 0; i < 21; ++i) key += letters[half[i > 10] >> (i % 11 * 5) & 63];
    return key;
}

// What both formats share: the STEP output with its header, and the writing of three numbers as
// one entity. The derived writers inherit it privately, so callers see just their constructor and
// Write.
class StepWriter_c {
public:
    StepWriter_c(const std::string& path, const char* schema, const std::string& name) : out(path, schema, HeaderOf(name)) {}

protected:
    // Static because it runs in the initialiser of `out`, when no member of the object exists yet.
    static step::Header_s HeaderOf(const std::string& name) {
        step::Header_s header;
        header.name = name;
        header.description = {"Analysis model"};
        return header;
    }
    // Serves for points and directions alike, as both hold a single list of three numbers. Nothing
    // is scaled here; callers convert lengths to metres first.
    int Triple(const char* type, const Vector_c& v) { return out.Add(type, {list({v.x, v.y, v.z})}); }
    step::Writer_c out;
};

// --- IFC 4, structural analysis

class IfcWriter_c : StepWriter_c {
public:
    // Keeps a reference to the model, which therefore has to outlive the writer. WriteIfc makes a
    // writer for a single call, and the tables at the end of the class rely on that: they begin
    // empty and describe one file.
    IfcWriter_c(const Exchange_s& model, const std::string& path) : StepWriter_c(path, "IFC4", model.name), model(model) {}

    // The order of the steps matters: context and placement are used by nodes and members, the
    // load groups by the analysis model, the nodes by the members, and both of these by the loads.
    // Returns what closing the output reports.
    bool Write() {
        const int origin = Triple("IFCCARTESIANPOINT", {}), axes = out.Add("IFCAXIS2PLACEMENT3D", {ref(origin), {}, {}});
        context = out.Add("IFCGEOMETRICREPRESENTATIONCONTEXT", {{}, "Model", 3, 1e-5, ref(axes), {}});
        placement = out.Add("IFCLOCALPLACEMENT", {{}, ref(axes)});
        std::vector<Value_s> units;
        // AddUnitsOfSections picks metre, newton and kelvin out of this list by position, so new
        // units belong behind these four.
        for (const auto& [kind, unit] : {std::pair("LENGTHUNIT", "METRE"),
                                         {"FORCEUNIT", "NEWTON"},
                                         {"PLANEANGLEUNIT", "RADIAN"},
                                         {"THERMODYNAMICTEMPERATUREUNIT", "KELVIN"}})
            units.push_back(ref(out.Add("IFCSIUNIT", {Value_s::MakeDerived(), Value_s::MakeEnum(kind), {}, Value_s::MakeEnum(unit)})));
        // Has to come before the assignment, since it appends to the list that the assignment
        // copies into the file.
        AddUnitsOfSections(units);
        const int assignment = out.Add("IFCUNITASSIGNMENT", {list(units)});
        const int project =
            out.Add("IFCPROJECT", {keyOf("project " + model.name), {}, model.name, {}, {}, {}, {}, list({ref(context)}), ref(assignment)});
        std::vector<Value_s> cases, combinations;
        // Cases come in the order of the model, so cases[i] is the entity of model.cases[i]. Loads
        // and factors below depend on this.
        for (const ExchangeCase_s& one : model.cases)
            cases.push_back(ref(LoadGroup("IFCSTRUCTURALLOADCASE", one.name, "LOAD_CASE", one.type)));
        for (const ExchangeCombination_s& one : model.combinations)
            combinations.push_back(ref(LoadGroup("IFCSTRUCTURALLOADGROUP", one.name, "LOAD_COMBINATION")));
        // A copy, because `cases` itself is still indexed by the number of the case further down
        // and must not get the combinations appended.
        std::vector<Value_s> loadedBy = cases;
        loadedBy.insert(loadedBy.end(), combinations.begin(), combinations.end());
        const int analysis = out.Add("IFCSTRUCTURALANALYSISMODEL", {keyOf("model " + model.name),
                                                                    {},
                                                                    model.name,
                                                                    {},
                                                                    {},
                                                                    Value_s::MakeEnum("LOADING_3D"),
                                                                    {},
                                                                    loadedBy.empty() ? Value_s() : list(loadedBy),
                                                                    {},
                                                                    ref(placement)});
        out.Add("IFCRELDECLARES", {keyOf("declares " + model.name), {}, {}, {}, ref(project), list({ref(analysis)})});

        std::vector<Value_s> items;
        // Nodes come first and in ascending order, because Member looks up their vertices and
        // connections by index.
        for (size_t i = 0; i < model.nodes.size(); ++i) items.push_back(ref(Node(static_cast<int>(i))));
        std::vector<int> members;
        // Identifiers are collected in the order of model.members, so that the index in a load
        // leads straight to the entity of its member.
        for (const ExchangeMember_s& member : model.members) items.push_back(ref(members.emplace_back(Member(member))));
        if (!items.empty()) out.Add("IFCRELASSIGNSTOGROUP", {keyOf("items " + model.name), {}, {}, {}, list(items), {}, ref(analysis)});
        // Member has grouped the members by their usage on the way, so one relation serves a whole
        // group. With 40 beams of one profile, material and section there is one relation with 40
        // entries.
        for (const auto& [usage, members] : ofMaterial)
            out.Add("IFCRELASSOCIATESMATERIAL", {keyOf("material " + std::to_string(usage)), {}, {}, {}, list(members), ref(usage)});
        for (size_t i = 0; i < cases.size(); ++i) {
            std::vector<Value_s> actions;
            for (const ExchangeLoad_s& load : model.cases[i].loads) {
                // A negative member index means that the load acts on a node. In that case the
                // node index must be valid, which addLoads ensures by dropping loads that have
                // neither.
                const int carrier =
                    load.member < 0 ? connections[static_cast<size_t>(load.node)] : members[static_cast<size_t>(load.member)];
                // The number of actions so far makes the key differ between loads of one case: the
                // first load gets /0, the next one /1. It has to be read before the action is
                // appended.
                const std::string key = model.name + '/' + model.cases[i].name + '/' + std::to_string(actions.size());
                actions.push_back(ref(Action(load, key)));
                out.Add("IFCRELCONNECTSSTRUCTURALACTIVITY", {keyOf("acts " + key), {}, {}, {}, ref(carrier), actions.back()});
            }
            // The list of actions is not empty for models from exchangeOf, as addLoads leaves out
            // cases without loads.
            out.Add("IFCRELASSIGNSTOGROUP",
                    {keyOf("loads " + model.name + '/' + model.cases[i].name), {}, {}, {}, list(actions), {}, cases[i]});
        }
        // Each factor needs a relation of its own, since the factor is an attribute of the
        // relation. A combination of 1.35 times one case and 1.5 times another gives two relations
        // to the same group.
        for (size_t i = 0; i < combinations.size(); ++i)
            for (const auto& [index, factor] : model.combinations[i].factors)
                out.Add("IFCRELASSIGNSTOGROUPBYFACTOR",
                        {keyOf("factor " + model.name + '/' + model.combinations[i].name + '/' + std::to_string(index)),
                         {},
                         {},
                         {},
                         list({cases[static_cast<size_t>(index)]}),
                         {},
                         combinations[i],
                         factor});
        return out.Close();
    }

private:
    void AddUnitsOfSections(std::vector<Value_s>& units) {  // `units` begins with metre, newton, radian and kelvin
        // These are copies on purpose: the vector grows below and may move its elements, which
        // would leave references dangling.
        const Value_s metre = units[0], newton = units[1], kelvin = units[3],
                      kilogram = ref(out.Add("IFCSIUNIT", {Value_s::MakeDerived(), Value_s::MakeEnum("MASSUNIT"), Value_s::MakeEnum("KILO"),
                                                           Value_s::MakeEnum("GRAM")}));
        units.push_back(kilogram);
        for (const auto& [kind, unit] : {std::pair("AREAUNIT", "SQUARE_METRE"), {"PRESSUREUNIT", "PASCAL"}})
            units.push_back(ref(out.Add("IFCSIUNIT", {Value_s::MakeDerived(), Value_s::MakeEnum(kind), {}, Value_s::MakeEnum(unit)})));
        // Makes a unit as a product of powers and adds it to the list. Density, for example, is
        // kilogram to the power 1 times metre to the power -3.
        const auto derive = [&](const char* kind, std::initializer_list<std::pair<Value_s, int>> powers) {
            std::vector<Value_s> elements;
            for (const auto& [unit, power] : powers) elements.push_back(ref(out.Add("IFCDERIVEDUNITELEMENT", {unit, power})));
            units.push_back(ref(out.Add("IFCDERIVEDUNIT", {list(elements), Value_s::MakeEnum(kind), {}})));
        };
        derive("MOMENTOFINERTIAUNIT", {{metre, 4}});
        derive("SECTIONMODULUSUNIT", {{metre, 3}});
        derive("MODULUSOFELASTICITYUNIT", {{newton, 1}, {metre, -2}});
        derive("MASSDENSITYUNIT", {{kilogram, 1}, {metre, -3}});
        derive("THERMALEXPANSIONCOEFFICIENTUNIT", {{kelvin, -1}});
    }
    // The two enumerators by which IFC classifies a load group: how the action lasts and where it
    // comes from. The defaults serve groups that say nothing about it.
    struct Action_s {
        const char *type = "NOTDEFINED", *source = "NOTDEFINED";
    };
    // Zero, the undefined type and prestress are handled before natureOf is asked. Combinations
    // arrive with zero and therefore stay NOTDEFINED on both counts.
    static Action_s ActionOf(int loadType) {
        constexpr int undefined = 20000, prestress = 1003;
        if (!loadType || loadType == undefined) return {};
        if (loadType == prestress) return {"PERMANENT_G", "PRESTRESSING_P"};
        switch (natureOf(loadType)) {
            case DEAD:
            case SPECIAL: return {"PERMANENT_G", "DEAD_LOAD_G"};
            case SNOW: return {"VARIABLE_Q", "SNOW_S"};
            case RAIN: return {"VARIABLE_Q", "RAIN"};
            case WIND: return {"VARIABLE_Q", "WIND_W"};
            case TEMPERATURE: return {"VARIABLE_Q", "TEMPERATURE_T"};
            case SWAY: return {"VARIABLE_Q", "SYSTEM_IMPERFECTION"};
            case ACCIDENT: return {"EXTRAORDINARY_A", "NOTDEFINED"};
            case QUAKE: return {"EXTRAORDINARY_A", "EARTHQUAKE_E"};
            case LIVE:
            case ROOF: return {"VARIABLE_Q", "LIVE_LOAD_Q"};
            // A nature without a case of its own counts as variable with an undefined source.
            default: return {"VARIABLE_Q", "NOTDEFINED"};
        }
    }
    // The kind is part of the key, so a case and a combination that bear the same name still get
    // different identifiers. Without a load type, as for combinations, the action is left
    // undefined.
    int LoadGroup(const std::string& type, const std::string& name, const char* kind, int loadType = 0) {
        const Value_s none;
        const Action_s action = ActionOf(loadType);
        std::vector<Value_s> values{keyOf(std::string(kind) + model.name + '/' + name),
                                    none,
                                    name,
                                    none,
                                    none,
                                    Value_s::MakeEnum(kind),
                                    Value_s::MakeEnum(action.type),
                                    Value_s::MakeEnum(action.source),
                                    none,
                                    none};
        if (type == "IFCSTRUCTURALLOADCASE") values.push_back(none);  // coefficients of its own weight
        return out.Add(type, std::span<const Value_s>(values));
    }
    // Wraps a vertex or an edge in the two layers that IFC expects between a product and its
    // topology. The kind has to match the item: Vertex for nodes, Edge for members.
    int Shape(const char* kind, int item) {
        const int shape = out.Add("IFCTOPOLOGYREPRESENTATION", {ref(context), "Reference", kind, list({ref(item)})});
        return out.Add("IFCPRODUCTDEFINITIONSHAPE", {{}, {}, list({ref(shape)})});
    }
    // Writes six degrees of freedom, three displacements and then three rotations. Code 2 is a
    // spring and gives its stiffness, code 1 is free and gives false, and any other code is held
    // and gives true.
    int Condition(const Restraint_s& r) {
        std::vector<Value_s> values{Value_s()};
        // The file counts in newtons and metres, while the model holds springs in N/mm and Nmm per
        // radian. A spring of 500 N/mm is written as 500000 N/m, a rotational one of 2000000 Nmm
        // as 2000 Nm.
        for (size_t i = 0; i < 6; ++i)
            values.push_back(r.code[i] == 2 ? Value_s::MakeTyped(i < 3 ? "IFCLINEARSTIFFNESSMEASURE" : "IFCROTATIONALSTIFFNESSMEASURE",
                                                                 r.spring[i] * (i < 3 ? 1000 : 0.001))
                                            : Value_s::MakeTyped("IFCBOOLEAN", Value_s::MakeBool(r.code[i] != 1)));
        return out.Add("IFCBOUNDARYNODECONDITION", std::span<const Value_s>(values));
    }
    // Appends to `vertices` and `connections`, so it must be called once for each node, in
    // ascending order from 0. Otherwise the indexes of members and loads would lead to the wrong
    // entities.
    int Node(int index) {
        const ExchangeNode_s& node = model.nodes[static_cast<size_t>(index)];
        // Positions are in millimetres in the model and in metres in the file.
        vertices.push_back(out.Add("IFCVERTEXPOINT", {ref(Triple("IFCCARTESIANPOINT", node.at / 1000))}));
        const std::string number = std::to_string(node.number);
        // The axes of a node are either unit vectors or zero, and zero means that the support
        // follows the global axes. Any bound between 0 and 1 tells the two apart.
        const bool isTurned = node.supported && geometry::Length(node.x) > 0.5;
        // IFC takes the z axis first and the x axis second, and y follows from them. The z axis is
        // therefore computed as x cross y.
        const int axes = !isTurned ? 0
                                   : out.Add("IFCAXIS2PLACEMENT3D", {ref(Triple("IFCCARTESIANPOINT", node.at / 1000)),
                                                                     ref(Triple("IFCDIRECTION", geometry::Cross(node.x, node.y))),
                                                                     ref(Triple("IFCDIRECTION", node.x))});
        connections.push_back(out.Add("IFCSTRUCTURALPOINTCONNECTION", {keyOf("node " + model.name + number),
                                                                       {},
                                                                       number,
                                                                       {},
                                                                       {},
                                                                       ref(placement),
                                                                       ref(Shape("Vertex", vertices.back())),
                                                                       ref(node.supported ? Condition(node.support) : 0),
                                                                       ref(axes)}));
        return connections.back();
    }
    // Needs the nodes to be written already. Besides the member it writes its edge, the
    // connections of both ends, the slab if there is one, and notes the member under its material
    // usage.
    int Member(const ExchangeMember_s& m) {
        // Indexed by onlyCarries + 1: -1 carries only compression, 0 carries both, 1 carries only
        // tension. Other values would read outside the array.
        constexpr const char* types[] = {"COMPRESSION_MEMBER", "RIGID_JOINED_MEMBER", "TENSION_MEMBER"};
        const int edge = out.Add("IFCEDGE", {ref(vertices[static_cast<size_t>(m.node[0])]), ref(vertices[static_cast<size_t>(m.node[1])])});
        const int member = out.Add("IFCSTRUCTURALCURVEMEMBER", {m.key,
                                                                {},
                                                                m.name,
                                                                m.part.empty() ? Value_s() : Value_s(m.part),
                                                                m.partName.empty() ? Value_s() : Value_s(m.partName),
                                                                ref(placement),
                                                                ref(Shape("Edge", edge)),
                                                                Value_s::MakeEnum(types[m.onlyCarries + 1]),
                                                                ref(Triple("IFCDIRECTION", m.up))});
        // The digit of the end, 0 or 1, is appended to the key of the member, which gives the two
        // relations different identifiers.
        for (size_t end = 0; end < 2; ++end)
            out.Add("IFCRELCONNECTSSTRUCTURALMEMBER", {keyOf(m.key + std::to_string(end)),
                                                       {},
                                                       {},
                                                       {},
                                                       ref(member),
                                                       ref(connections[static_cast<size_t>(m.node[end])]),
                                                       ref(m.release[end] == Restraint_s() ? 0 : Condition(m.release[end])),
                                                       {},
                                                       {},
                                                       {}});
        // Usage may write material and profile entities at this point, the first time a
        // combination of them appears. The relation that ties them to the members follows in
        // Write, once the groups are complete.
        ofMaterial[Usage(m)].push_back(ref(member));
        if (m.slab) AddSlab(m, member);
        return member;
    }
    // Describes the concrete slab of a composite beam as a property set attached to the member.
    // Dimensions that are not positive count as unknown and are left out, and without any property
    // no set is written.
    void AddSlab(const ExchangeMember_s& m, int member) {
        std::vector<Value_s> properties;
        const auto add = [&](const char* name, const Value_s& value) {
            properties.push_back(ref(out.Add("IFCPROPERTYSINGLEVALUE", {name, {}, value, {}})));
        };
        if (!m.slab->material.empty()) add("SlabMaterial", Value_s::MakeTyped("IFCLABEL", m.slab->material));
        // From millimetres to metres: a slab 120 thick is written as 0.12.
        for (const auto& [name, value] :
             {std::pair("SlabThickness", m.slab->thickness), {"SlabWidthLeft", m.slab->left}, {"SlabWidthRight", m.slab->right}})
            if (value > 0) add(name, Value_s::MakeTyped("IFCLENGTHMEASURE", value / 1000));
        if (properties.empty()) return;
        const int set = out.Add("IFCPROPERTYSET", {keyOf(m.key + "slab"), {}, "CompositeBeam", {}, list(properties)});
        out.Add("IFCRELDEFINESBYPROPERTIES", {keyOf(m.key + "has slab"), {}, {}, {}, list({ref(member)}), ref(set)});
    }
    // The attributes have the same order for a single force and for a force per length, so the
    // type alone decides. Numbers go out unscaled: loads have to be in newtons and metres already,
    // unlike the coordinates of the nodes.
    int Force(const char* type, const Vector_c& force, const Vector_c& moment) {
        return out.Add(type, {{}, force.x, force.y, force.z, moment.x, moment.y, moment.z});
    }
    // Chooses the form of a load by testing in turn: on a node, a change of temperature, spread
    // over a length, and last a single force at one place of a member. The order counts, as a
    // temperature load may also have a range, which is not looked at.
    int Action(const ExchangeLoad_s& load, const std::string& key) {
        const Value_s name = keyOf("action " + key), global = Value_s::MakeEnum("GLOBAL_COORDS"), none;
        if (load.member < 0)
            return out.Add("IFCSTRUCTURALPOINTACTION", {name, none, none, none, none, none, none,
                                                        ref(Force("IFCSTRUCTURALLOADSINGLEFORCE", load.force, load.moment)), global, none});
        const auto onMember = [&](const char* type, int applied, const char* course) {
            // Temperature differences are given across the member's own y and z, so they need its
            // local system. Forces are along the global axes.
            const Value_s system = load.isTemperature ? Value_s::MakeEnum("LOCAL_COORDS") : global;
            return out.Add(type, {name, none, none, none, none, none, none, ref(applied), system, none, none, Value_s::MakeEnum(course)});
        };
        if (load.isTemperature)
            return onMember("IFCSTRUCTURALLINEARACTION",
                            out.Add("IFCSTRUCTURALLOADTEMPERATURE", {none, load.change, load.acrossY, load.acrossZ}), "CONST");
        // The format wants a list of coordinates for each place, hence a list with one number and
        // not the number itself.
        const auto at = [](double place) { return list({place}); };
        // A load without an end of its own has `to` equal to `from`, as addLoads sets it, and so
        // falls through to the single force.
        if (load.to > load.from) {
            // Only the values at both ends are written; LINEAR makes the force vary evenly between
            // them. From 1000 to 3000 N/m, the middle has 2000 N/m.
            const int first = Force("IFCSTRUCTURALLOADLINEARFORCE", load.force, {}),
                      last = Force("IFCSTRUCTURALLOADLINEARFORCE", load.forceTo, {});
            return onMember(
                "IFCSTRUCTURALCURVEACTION",
                out.Add("IFCSTRUCTURALLOADCONFIGURATION", {none, list({ref(first), ref(last)}), list({at(load.from), at(load.to)})}),
                "LINEAR");
        }
        const int force = Force("IFCSTRUCTURALLOADSINGLEFORCE", load.force, load.moment);
        return onMember("IFCSTRUCTURALCURVEACTION",
                        out.Add("IFCSTRUCTURALLOADCONFIGURATION", {none, list({ref(force)}), list({at(load.from)})}), "DISCRETE");
    }
    struct Property_s {
        const char *name, *measure;
        double value;
    };
    // Writes a set of properties for a material or a profile. A value of zero counts as unknown
    // and is skipped, and if none is left the set is not written either.
    void Properties(const char* type, const char* set, int of, std::initializer_list<Property_s> properties) {
        std::vector<Value_s> known;
        for (const auto& [name, measure, value] : properties)
            if (value != 0) known.push_back(ref(out.Add("IFCPROPERTYSINGLEVALUE", {name, {}, Value_s::MakeTyped(measure, value), {}})));
        if (!known.empty()) out.Add(type, {set, {}, list(known), ref(of)});
    }
    // Writes a material at its first use and returns the same entity afterwards. The reference
    // into the map stays valid, as a std::map does not move its elements.
    int Material(const std::string& name) {
        int& material = materials[name];
        if (material) return material;
        material = out.Add("IFCMATERIAL", {name, {}, {}});
        const auto found = model.materials.find(name);
        // A material of which the model holds no values, such as that of rigid links, is written
        // with its name alone.
        if (found == model.materials.end()) return material;
        // Moduli and strengths are in N/mm² in the model and in pascals in the file: 355 becomes
        // 355000000.
        constexpr double pascal = 1e6;
        constexpr int steel = 1;
        const Material_s& m = found->second;
        Properties("IFCMATERIALPROPERTIES", "Pset_MaterialCommon", material, {{"MassDensity", "IFCMASSDENSITYMEASURE", m.density}});
        // The shear modulus is derived from the other two values as E / (2 (1 + ν)). With 210000
        // and 0.3 this is about 80769 N/mm².
        Properties("IFCMATERIALPROPERTIES", "Pset_MaterialMechanical", material,
                   {{"YoungModulus", "IFCMODULUSOFELASTICITYMEASURE", m.e * pascal},
                    {"ShearModulus", "IFCMODULUSOFELASTICITYMEASURE", m.e * pascal / 2 / (1 + m.poisson)},
                    {"PoissonRatio", "IFCPOSITIVERATIOMEASURE", m.poisson},
                    {"ThermalExpansionCoefficient", "IFCTHERMALEXPANSIONCOEFFICIENTMEASURE", m.thermal}});
        if (m.type == steel)
            Properties("IFCMATERIALPROPERTIES", "Pset_MaterialSteel", material,
                       {{"YieldStress", "IFCPRESSUREMEASURE", m.strength * pascal}});
        return material;
    }
    // The outline must have at least one point, since the first one is taken again to close the
    // line. Repeating the reference and not the coordinates makes the end exactly equal to the
    // start.
    int Curve(const std::vector<std::array<double, 2>>& outline) {
        std::vector<Value_s> points;
        for (const auto& [y, z] : outline) points.push_back(ref(out.Add("IFCCARTESIANPOINT", {list({y / 1000, z / 1000})})));
        points.push_back(points.front());
        return out.Add("IFCPOLYLINE", {list(points)});
    }
    // A profile without a section gets just its name. Otherwise the number of outlines decides:
    // none gives a named profile, one a closed shape, more a shape with voids, where the first
    // outline is the outer one.
    int Profile(const ExchangeMember_s& m) {  // its x and y are y and z of the member
        const Value_s area = Value_s::MakeEnum("AREA");
        if (m.section < 0) return out.Add("IFCPROFILEDEF", {area, m.profile});
        const auto& [values, outlines] = model.sections[static_cast<size_t>(m.section)];
        std::vector<Value_s> curves;
        for (const auto& outline : outlines) curves.push_back(ref(Curve(outline)));
        const int profile = curves.empty()       ? out.Add("IFCPROFILEDEF", {area, m.profile})
                            : curves.size() == 1 ? out.Add("IFCARBITRARYCLOSEDPROFILEDEF", {area, m.profile, curves[0]})
                                                 : out.Add("IFCARBITRARYPROFILEDEFWITHVOIDS",
                                                           {area, m.profile, curves[0], list({curves.begin() + 1, curves.end()})});
        constexpr const char *square = "IFCAREAMEASURE", *inertia = "IFCMOMENTOFINERTIAMEASURE", *modulus = "IFCSECTIONMODULUSMEASURE";
        // From powers of millimetres to powers of metres: 1e-6 for areas, 1e-9 for section moduli,
        // 1e-12 for moments of inertia. An Iy of 100000000 mm⁴ is written as 0.0001 m⁴.
        Properties("IFCPROFILEPROPERTIES", "Pset_ProfileMechanical", profile,
                   {{"CrossSectionArea", square, values.area * 1e-6},
                    {"MomentOfInertiaY", inertia, values.Iy * 1e-12},
                    {"MomentOfInertiaZ", inertia, values.Iz * 1e-12},
                    {"TorsionalConstantX", inertia, values.Ix * 1e-12},
                    {"MinimumSectionModulusY", modulus, values.Wy * 1e-9},
                    {"MinimumSectionModulusZ", modulus, values.Wz * 1e-9}});
        return profile;
    }
    // Ties profile and material together and returns the same entity for members that agree in
    // profile, material and section. The section is part of the key because pieces of a tapered
    // part share a profile name but differ in shape.
    int Usage(const ExchangeMember_s& m) {
        const auto [known, isNew] = usages.try_emplace({m.profile, m.material, m.section}, 0);
        if (!isNew) return known->second;
        const int material = Material(m.material), profile = Profile(m);
        const int one = out.Add("IFCMATERIALPROFILE", {m.profile, {}, ref(material), ref(profile), {}, {}});
        const int set = out.Add("IFCMATERIALPROFILESET", {m.profile, {}, list({ref(one)}), {}});
        // The entry was made with 0 above and gets its identifier here. The iterator is still
        // good, because neither Material nor Profile touches this map.
        return known->second = out.Add("IFCMATERIALPROFILESETUSAGE", {ref(set), {}, {}});
    }

    const Exchange_s& model;
    // Both are set at the start of Write, before the first node or member refers to them.
    int context = 0, placement = 0;
    // Parallel to model.nodes: element i of each belongs to node i.
    std::vector<int> vertices, connections;  // of the nodes
    std::map<std::tuple<std::string, std::string, int>, int> usages;
    std::map<std::string, int> materials;
    // Members by the identifier of their usage, collected while members are written and turned
    // into relations afterwards.
    std::map<int, std::vector<Value_s>> ofMaterial;
};

// --- CIS/2

class Cis2Writer_c : StepWriter_c {
public:
    // As with the other writer, the model is held by reference and must outlive this object.
    Cis2Writer_c(const Exchange_s& model, const std::string& path)
        : StepWriter_c(path, "STRUCTURAL_FRAME_SCHEMA", model.name), model(model) {}

    // Writes nodes, supports, members and releases, but neither loads nor section values. The
    // places of the attributes are those that ReadCis2 reads, so a change on one side needs the
    // same change on the other.
    bool Write() {
        // Coordinates are in millimetres in the model, and with this unit they can go out as they
        // are.
        const int millimetre = out.AddComplex({{"LENGTH_UNIT", {}},
                                               {"NAMED_UNIT", {Value_s::MakeDerived()}},
                                               {"SI_UNIT", {Value_s::MakeEnum("MILLI"), Value_s::MakeEnum("METRE")}}});
        out.AddComplex({{"GLOBAL_UNIT_ASSIGNED_CONTEXT", {list({ref(millimetre)})}},
                        {"REPRESENTATION_CONTEXT", {"linear_units_context", "linear_units"}}});
        const int analysis = out.Add("ANALYSIS_MODEL_3D", {model.name, {}, Value_s::MakeEnum("SPACE_FRAME"), {}, 3});
        std::vector<int> nodes;
        // Filled in the order of the model, as members below find their nodes by index.
        for (const ExchangeNode_s& node : model.nodes) {
            const int point = out.Add("CARTESIAN_POINT", {"", list({node.at.x, node.at.y, node.at.z})});
            const int support = node.supported ? Freedoms("BOUNDARY_CONDITION_LOGICAL", "support", node.support) : 0;
            nodes.push_back(out.Add("NODE", {std::to_string(node.number), ref(point), ref(support), ref(analysis)}));
        }
        std::map<std::string, int> sections;
        int connectivity = 0;
        for (const ExchangeMember_s& m : model.members) {
            // The lookup already inserts the profile, so the size used as its serial number counts
            // the new entry and the first profile gets 1.
            int& section = sections[m.profile];
            if (!section)
                section =
                    out.Add("SECTION_PROFILE", {static_cast<int>(sections.size()), m.profile, {}, {}, {}, 10, Value_s::MakeBool(false)});
            const int up = out.Add("DIRECTION", {"", list({m.up.x, m.up.y, m.up.z})});
            // The name of an element carries the key of the member and its description the
            // material. ReadCis2 takes both from there.
            const int element = out.Add("ELEMENT_CURVE_SIMPLE", {m.key, m.material, ref(analysis), 1, {}, ref(section), ref(up)});
            // The start is written before the end, and this order is what tells the ends apart
            // when ReadCis2 reads the file. The serial number runs on across members.
            for (size_t end = 0; end < 2; ++end)
                out.Add("ELEMENT_NODE_CONNECTIVITY",
                        {++connectivity,
                         end ? "End Node" : "Start Node",
                         ref(nodes[static_cast<size_t>(m.node[end])]),
                         ref(element),
                         {},
                         ref(m.release[end] == Restraint_s() ? 0 : Freedoms("RELEASE_LOGICAL", "release", m.release[end]))});
        }
        return out.Close();
    }

private:
    // The format knows only free or not free, so a spring with code 2 is written as held. The six
    // values begin at the third attribute, where ReadCis2 expects them.
    int Freedoms(const char* type, const char* name, const Restraint_s& r) {  // true: free
        std::vector<Value_s> values{name, Value_s()};
        for (const int code : r.code) values.push_back(Value_s::MakeBool(code == 1));
        return out.Add(type, std::span<const Value_s>(values));
    }
    const Exchange_s& model;
};

}  // namespace

bool WriteIfc(const Exchange_s& model, const std::string& path) { return IfcWriter_c(model, path).Write(); }
bool WriteCis2(const Exchange_s& model, const std::string& path) { return Cis2Writer_c(model, path).Write(); }

namespace {

// Returns how many millimetres one of this unit has. A unit is one entity of several parts: an SI
// part answers by its prefix, a converted one multiplies its factor by the size of the unit it
// refers to.
double millimetresIn(const step::File_c& file, int unit, int depth = 0) {  // 0: it is no unit of lengths
    // Converted units may refer to each other in a circle; the limit ends such a chain with 0.
    constexpr int deepest = 5;
    const Entity_s* const entity = unit && depth < deepest ? file.Find(unit) : nullptr;
    // Units of other quantities have SI or conversion parts as well, so the entity must be listed
    // as a length unit before its parts are read.
    if (!entity || !std::ranges::count(file.OfType("LENGTH_UNIT"), unit)) return 0;
    for (const Value_s& part : entity->values) {
        const auto values = part.List();
        if (part.Typed() == "SI_UNIT" && !values.empty()) {
            const std::string_view prefix = values[0].Enum();
            // Without a prefix, or with one not named here, the unit counts as a metre, which is
            // 1000 mm.
            return prefix == "MILLI" ? 1 : prefix == "CENTI" ? 10 : prefix == "DECI" ? 100 : prefix == "KILO" ? 1e6 : 1000;
        }
        if (part.Typed() != "CONVERSION_BASED_UNIT" || values.size() < 2) continue;
        // An inch given as 25.4 of a millimetre unit yields 25.4 * 1, a foot given as 0.3048 of a
        // metre yields 0.3048 * 1000 = 304.8.
        if (const Entity_s* const factor = file.Find(values[1].Reference()))
            return (*factor)[0].Real() * millimetresIn(file, (*factor)[1].Reference(), depth + 1);
    }
    return 0;
}

// Takes the first usable length unit that a global context names. A file that names none is read
// as millimetres.
double unitOfCoordinates(const step::File_c& file) {  // in millimetres
    for (const int id : file.OfType("GLOBAL_UNIT_ASSIGNED_CONTEXT"))
        if (const Entity_s* const context = file.Find(id))
            for (const Value_s& part : context->values)
                if (part.Typed() == "GLOBAL_UNIT_ASSIGNED_CONTEXT" && !part.List().empty())
                    for (const Value_s& unit : part.List()[0].List())
                        if (const double mm = millimetresIn(file, unit.Reference()); mm > 0) return mm;
    return 1;
}

}  // namespace

// Builds a model of nodes, supports, members and releases. Nodes must be read first, then the
// connections grouped by element, and the elements last, because each step looks up what the one
// before has stored.
Exchange_s ReadCis2(const step::File_c& file) {
    const double unit = unitOfCoordinates(file);
    static const Entity_s none;
    // A reference that is empty or leads nowhere yields one shared empty entity, so that the
    // lambdas below can read attributes without testing for null.
    const auto get = [&](const Value_s& value) -> const Entity_s& {
        const Entity_s* const found = value.Reference() ? file.Find(value.Reference()) : nullptr;
        return found ? *found : none;
    };
    // For points and directions, whose second attribute lists the coordinates. Anything but three
    // numbers gives the zero vector.
    const auto triple = [&](const Value_s& value) {
        const auto v = get(value)[1].List();
        return v.size() == 3 ? Vector_c{v[0].Real(), v[1].Real(), v[2].Real()} : Vector_c{};
    };
    // The inverse of Freedoms: T becomes code 1, free, and anything else code 0, held.
    const auto freedoms = [&](const Value_s& value) {
        Restraint_s r;
        for (size_t i = 0; i < 6; ++i) r.code[i] = get(value)[i + 2].Enum() == "T";
        return r;
    };
    Exchange_s model;
    // The logical values cannot tell a spring from a fixed support, and users of the model have to
    // know this before they compare it.
    model.tellsSprings = false;
    std::map<int, int> nodes;
    for (const int id : file.OfType("NODE"))
        if (const Entity_s* const node = file.Find(id)) {
            // Several nodes of the file may fall on one place and then share an index, so the map
            // goes from identifiers to indexes and not one to one. The unit is applied before
            // NodeAt, as its rounding counts on millimetres.
            const int place = nodes[id] = model.NodeAt(triple((*node)[1]) * unit);
            // If nodes of one place have different supports, the last one read stands.
            if ((*node)[2].Reference()) {
                model.nodes[static_cast<size_t>(place)].supported = true;
                model.nodes[static_cast<size_t>(place)].support = freedoms((*node)[2]);
            }
        }
    std::map<int, std::vector<const Entity_s*>> ends;  // of the elements, in the order of the file
    // Connections to nodes that were not read are passed over, which leaves their element short of
    // an end.
    for (const int id : file.OfType("ELEMENT_NODE_CONNECTIVITY"))
        if (const Entity_s* const end = file.Find(id); end && nodes.contains((*end)[2].Reference()))
            ends[(*end)[3].Reference()].push_back(end);
    for (const int id : file.OfType("ELEMENT_CURVE_SIMPLE")) {
        const Entity_s* const element = file.Find(id);
        // An element needs exactly two ends to become a member; with fewer or more it is skipped.
        if (!element || ends[id].size() != 2) continue;
        ExchangeMember_s& member = model.members.emplace_back();
        member.key = (*element)[0].Text();
        member.material = (*element)[1].Text();
        member.profile = get((*element)[5])[1].Text();
        member.up = triple((*element)[6]);
        // The first connection in the file is taken as the start. The names of the connections are
        // not looked at.
        for (size_t end = 0; end < 2; ++end) {
            member.node[end] = nodes[(*ends[id][end])[2].Reference()];
            if ((*ends[id][end])[5].Reference()) member.release[end] = freedoms((*ends[id][end])[5]);
        }
    }
    return model;
}

// --- The model

namespace {

using Names_t = std::map<int, std::string>;  // of load groups, and of combinations by their negative numbers

// Fills cases and combinations from the input made for the engine. The maps translate identifiers
// of the frame into indexes of the model, so nodes and members have to be complete before this is
// called.
void addLoads(Exchange_s& model, const nlohmann::json& input, const Names_t& names, const std::map<int, int>& nodes,
              const std::map<int, int>& members) {
    const auto vectorAt = [](const nlohmann::json& load, const char* key) {
        const std::array<double, 3> v = load.value(key, std::array<double, 3>{});
        return Vector_c{v[0], v[1], v[2]};
    };
    // Gives -1 for an unknown identifier, which the rest of the code reads as none. Loads without
    // a node or member ask for 0 and get -1 in the same way.
    const auto indexOf = [](const std::map<int, int>& indexes, int id) {
        const auto found = indexes.find(id);
        return found == indexes.end() ? -1 : found->second;
    };
    std::map<int, int> places;  // of the cases, by their load groups
    for (const nlohmann::json& one : input.at("cases")) {
        const auto group = names.find(one.at("id"));
        constexpr int dead = 5000;
        // A case without a load group of its own is the self-weight and counts as dead load.
        const auto* const record = db().Get<db_loadgroup_s>(one.at("id"));
        ExchangeCase_s loads{group == names.end() ? "Self-weight" : group->second, record ? record->kind : dead, {}};
        for (const nlohmann::json& of : one.at("loads")) {
            ExchangeLoad_s load;
            load.node = indexOf(nodes, of.value("node", 0));
            load.member = indexOf(members, of.value("member", 0));
            load.from = of.value("from", 0.0);
            // A load without an end gets its start as the end, which marks it as acting at one
            // point.
            load.to = of.value("to", load.from);
            load.force = vectorAt(of, "force");
            load.forceTo = vectorAt(of, "forceTo");
            load.moment = vectorAt(of, "moment");
            load.isTemperature = of.contains("change");
            load.change = of.value("change", 0.0);
            load.acrossY = of.value("acrossY", 0.0);
            load.acrossZ = of.value("acrossZ", 0.0);
            const bool isStrain = of.value("strain", 0.0) != 0;
            // Initial strains are left out, as are loads on nodes or members that did not make it
            // into the model.
            if (!isStrain && (load.node >= 0 || load.member >= 0)) loads.loads.push_back(load);
        }
        // Cases left without loads get no place in the model. Indexes of the model and of the
        // input therefore drift apart, and `places` keeps the way from one to the other.
        if (loads.loads.empty()) continue;
        // Must come before the push, while the size still equals the index that the case will get.
        places[one.at("id")] = static_cast<int>(model.cases.size());
        model.cases.push_back(std::move(loads));
    }
    // A combination is added even if none of its factors remains, so the list keeps the length and
    // order of the input.
    for (const nlohmann::json& one : input.at("combinations")) {
        ExchangeCombination_s& combination = model.combinations.emplace_back();
        if (const auto name = names.find(one.at("id")); name != names.end()) combination.name = name->second;
        for (const nlohmann::json& factor : one.at("factors"))  // groups without loads have no case
            if (const int place = indexOf(places, factor.at(0)); place >= 0 && factor.at(1) != 0)
                combination.factors.emplace_back(place, factor.at(1));
    }
}

// Collects values and outlines of a profile at a place from 0 to 1 along the part. Outlines are
// asked for only if the values are known and oneOfTwins returns the profile itself; otherwise the
// values go out without a shape.
ExchangeSection_s exchangedSection(const std::string& profile, double place) {
    ExchangeSection_s section;
    catalogs::Outlines_t outlines;
    const bool isKnown = sectionAt(profile, place, section.values);
    if (isKnown && oneOfTwins(profile) == profile && state().profiles)
        state().profiles->GetProfileManager()->GetCrossSections(profile, place, -1, 1000, outlines);
    for (const auto& outline : outlines) {
        auto& points = section.outlines.emplace_back();
        // Moves the outline so that its origin lies at cy, cz of the section. With cz = 50, a
        // point at height 120 ends up at 70.
        for (const catalogs::OutlinePoint_s& p : outline) points.push_back({p.y - section.values.cy, p.z - section.values.cz});
    }
    return section;
}

// Gives each member from the frame the index of its section and gathers the materials. Arms and
// links are not reached, as they have no entry in `members`.
void addSections(Exchange_s& model, AnalysisModel_i& analysis, const Frame_s& frame, const std::map<int, int>& members) {
    std::map<std::pair<std::string, int>, int> known;  // by profile and thousandths along the part
    for (const Member_s& m : frame.members) {
        const auto found = members.find(m.id);
        if (found == members.end()) continue;
        ExchangeMember_s& member = model.members[static_cast<size_t>(found->second)];
        // Only a profile that changes along the part needs its place: 0.2504 becomes 250 and is
        // looked up at 0.25. Others use 0 and so share one section wherever they lie.
        const int place =
            changesAlong(member.profile) ? int(std::lround(sectionPlaceOf(frame.bars[static_cast<size_t>(m.bar)], m) * 1000)) : 0;
        // Starts with -1, which stays if the profile has no area. The failure is remembered too,
        // so the section is not asked for again.
        const auto [at, isNew] = known.try_emplace({member.profile, place}, -1);
        if (isNew)
            if (ExchangeSection_s section = exchangedSection(member.profile, place / 1000.0); section.values.area > 0) {
                at->second = static_cast<int>(model.sections.size());
                model.sections.push_back(std::move(section));
            }
        member.section = at->second;
        if (Material_s material; !model.materials.contains(member.material) && analysis.GetMaterial(member.material, material))
            model.materials[member.material] = material;
    }
}

// The lowest slab of concrete over the middle of a beam, on which it lies or which hangs a little lower
const db_part_s* slabOver(const Bar_s& beam) {
    constexpr double deck = 200, aside = 10;
    const geometry::SystemScope global{geoTransformation_t()};
    const Vector_c middle = beam.At(0.5) + beam.toMiddle;
    geometry::Extrema_c over, box;
    // A narrow column over the middle of the beam, 20 by 20 mm, from there up to its reach plus
    // 200. With a reach of 150 it is 350 high; a negative reach counts as 0, so the box never gets
    // lower than the 200.
    over.Add(middle - Vector_c{aside, aside, 0});
    over.Add(middle + Vector_c{aside, aside, std::max(beam.reach, 0.0) + deck});
    const db_part_s* slab = nullptr;
    double lowest = 1e300;
    for (const int id : state().model->ObjectsInBox(over)) {
        const auto* const part = db().Get<db_part_s>(id);
        if (!part || id == beam.part || !state().model->IsContourPlate(id) || !state().model->IsConcrete(id)) continue;
        // Keeps the candidate whose underside is lowest. Of several at one height the first found
        // stays, since an equal height is passed over.
        if (!state().model->GetExtrema(id, 3, box) || box.min.z >= lowest) continue;
        lowest = box.min.z;
        slab = part;
    }
    return slab;
}

// Turns a frame into a model: joins nodes that lie in one place, adds members, then arms for bars
// beside their nodes and for links, and numbers what has no number yet. Without input there are no
// loads, and without withSections no section values.
Exchange_s exchangeOf(const std::string& name, const Frame_s& frame, const nlohmann::json* input = nullptr, const Names_t& names = {},
                      AnalysisModel_i* withSections = nullptr) {
    Exchange_s model;
    model.name = name;
    // For each node of the frame the index of the node that stands for it. At first each one
    // stands for itself.
    std::vector<int> nodeOf(frame.nodes.size());
    std::iota(nodeOf.begin(), nodeOf.end(), 0);
    const auto isShort = [&frame](const Link_s& link) {  // it joins two nodes in one place, which are one in the file
        return geometry::Distance(frame.nodes[static_cast<size_t>(link.node[0])].at, frame.nodes[static_cast<size_t>(link.node[1])].at) < 1;
    };
    // Follows the entries up to a node that stands for itself. The chain ends because entries
    // point only to lower indexes.
    const auto staying = [&nodeOf](int node) {
        while (nodeOf[static_cast<size_t>(node)] != node) node = nodeOf[static_cast<size_t>(node)];
        return node;
    };
    for (const Link_s& link : frame.links)
        if (isShort(link)) {
            // The lower index stays. With links 2-5 and 5-7, node 5 goes to 2 first, then 7 meets
            // 2 by way of 5 and goes there as well, so the three are one.
            const auto [stays, gone] = std::minmax({staying(link.node[0]), staying(link.node[1])});
            nodeOf[static_cast<size_t>(gone)] = stays;
        }
    // From here on a single lookup leads to the final node, and the code below no longer follows
    // chains.
    for (int& node : nodeOf) node = staying(node);
    // Joined nodes remain in the list too, because the indexes of the model must equal those of
    // the frame.
    for (const Node_s& node : frame.nodes) {
        // Takes the part along x out of y, so that the two axes are at right angles even if the
        // node gives them slightly askew.
        const Vector_c x = geometry::Normalised(node.x), y = geometry::Normalised(node.y - x * geometry::Dot(node.y, x));
        // Axes that agree with the global x and y are not kept: zero vectors tell the writers that
        // the support is not turned.
        const bool isTurned = geometry::Length(x) > 0.5 && geometry::Length(y) > 0.5 &&
                              geometry::Distance(x, {1, 0, 0}) + geometry::Distance(y, {0, 1, 0}) > 1e-6;
        model.nodes.push_back({node.at, node.supported, node.support, isTurned ? x : Vector_c{}, isTurned ? y : Vector_c{}, node.number});
    }
    // A support must not get lost when its node is joined to one without: it moves to the node
    // that stays. The two swap numbers, so no number appears twice. If several joined nodes are
    // supported, the first one counts.
    for (size_t i = 0; i < nodeOf.size(); ++i)
        if (ExchangeNode_s& one = model.nodes[static_cast<size_t>(nodeOf[i])]; model.nodes[i].supported && !one.supported) {
            const int number = one.number;
            one = model.nodes[i];  // with its number, by which its reaction is looked up
            model.nodes[i].number = number;
        }
    std::map<int, int> count;    // members of a part
    std::map<int, int> members;  // by their identifiers
    for (const Member_s& m : frame.members) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(m.bar)];
        const auto* const part = db().Get<db_analysis_part_s>(bar.analysisPart);
        const auto* const row = db().Find(bar.part ? bar.part : bar.analysisPart);
        // Such a member gets no entry in `members`, and loads on it are dropped later for want of
        // an index.
        if (!part || !row) continue;
        members[m.id] = static_cast<int>(model.members.size());
        ExchangeMember_s& member = model.members.emplace_back();
        // The key comes from the steel part if there is one, else from the analysis part, with a
        // running number for the pieces. It stays the same between exports as long as the pieces
        // come in the same order.
        member.key = KeyOf(row->id, ++count[bar.analysisPart]);
        member.name = std::to_string(m.number);
        member.part = nameAndMarkOf(bar.part);
        if (const auto* const steel = db().Get<db_part_s>(bar.part)) member.partName = steel->name;
        // A member belongs either to a steel part or, without one, to its analysis part; the other
        // field is 0.
        member.steel = bar.part;
        member.ofFile = bar.part ? 0 : bar.analysisPart;
        member.profile = sectionOf(bar);
        member.material = materialOf(*part);
        member.up = bar.up;
        member.onlyCarries = part->analysisType == ANALYSIS_TENSION ? 1 : part->analysisType == ANALYSIS_COMPRESSION ? -1 : 0;
        if (const db_composite_s& slab = part->composite; slab.on) {
            // The width as a share of the span: 8000 mm with a divisor of 8 gives 1000 mm. A
            // divisor of 0 gives no width, and AddSlab leaves that out.
            const double share = slab.divisor > 0 ? std::max(bar.whole, bar.Length()) / slab.divisor : 0;  // of the span
            constexpr int ofBuilding = 2;
            // A slab of the building is searched for in the model. If none is found, the material
            // and thickness entered with the beam are used.
            const auto* const above = slab.kind == ofBuilding ? slabOver(bar) : nullptr;
            member.slab = {above ? above->material : slab.material,
                           above ? model::GetProfileSize(above->profile).Thickness() : slab.slabThickness,
                           slab.leftMode ? share : slab.leftWidth, slab.rightMode ? share : slab.rightWidth};
        }
        for (size_t end = 0; end < 2; ++end) {
            member.node[end] = nodeOf[static_cast<size_t>(m.node[end])];
            member.release[end] = m.release[end];
        }
    }
    // A bar that keeps its axis ends beside its nodes: rigid arms go from these to there.
    std::map<std::pair<int, int>, int> besides;  // bar and node → the node at its own axis
    for (const Member_s& m : frame.members) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(m.bar)];
        const auto place = members.find(m.id);
        // Only bars that keep their axis and were taken over as members need this. It changes the
        // ends set above, so it runs after the members exist.
        for (size_t end = 0; bar.keepsAxis && place != members.end() && end < 2; ++end) {
            const Vector_c at = bar.At(end ? m.to : m.from);
            const int node = nodeOf[static_cast<size_t>(m.node[end])];
            // Under a millimetre the end counts as lying at its node and needs no arm.
            if (geometry::Distance(at, model.nodes[static_cast<size_t>(node)].at) < 1) continue;
            // One extra node for each bar and node, so that two pieces of a bar that meet there
            // share it and stay joined.
            const auto [known, isNew] = besides.try_emplace({m.bar, node}, static_cast<int>(model.nodes.size()));
            if (isNew) model.nodes.push_back({at});
            model.members[static_cast<size_t>(place->second)].node[end] = known->second;
        }
    }
    // Adds a stiff member between two nodes. The returned reference is good only until the next
    // member is added. As arms come after the members of the frame, the indexes in `members`
    // remain right.
    const auto addArm = [&](int from, int to) -> ExchangeMember_s& {
        ExchangeMember_s& member = model.members.emplace_back();
        member.name = "Link " + std::to_string(model.members.size());
        member.key = keyOf(name + '/' + member.name);
        member.profile = member.material = rigidLink;
        member.node[0] = from;
        member.node[1] = to;
        return member;
    };
    for (const Link_s& link : frame.links) {
        if (isShort(link)) continue;
        ExchangeMember_s& member = addArm(nodeOf[static_cast<size_t>(link.node[0])], nodeOf[static_cast<size_t>(link.node[1])]);
        member.up = upOf(link, frame);
        for (size_t end = 0; end < 2; ++end) member.release[end] = link.release[end];
    }
    for (const auto& [of, node] : besides) {
        const Vector_c along =
            geometry::Normalised(model.nodes[static_cast<size_t>(node)].at - model.nodes[static_cast<size_t>(of.second)].at);
        // The up direction must not run along the arm. A steep arm, with more than 0.9 of its unit
        // length along z, takes the global x, others take z.
        addArm(of.second, node).up = std::abs(along.z) > 0.9 ? Vector_c{1, 0, 0} : Vector_c{0, 0, 1};
    }
    // Nodes added for arms have no number yet and continue after the highest: if that is 12, they
    // get 13, 14 and so on. Names and keys in the IFC file are made from these numbers.
    int last = 0;
    for (const ExchangeNode_s& node : model.nodes) last = std::max(last, node.number);
    for (ExchangeNode_s& node : model.nodes)
        if (!node.number) node.number = ++last;
    std::map<int, int> nodes;
    // Leads from identifiers to the nodes that stayed, so loads on a joined node act where the
    // members are attached.
    for (size_t i = 0; i < nodeOf.size(); ++i) nodes[frame.nodes[i].id] = nodeOf[i];
    if (input) addLoads(model, *input, names, nodes, members);
    if (withSections) addSections(model, *withSections, frame, members);
    return model;
}

// What the format has no place for
std::string simplifiedIn(int format, const Exchange_s& model, const Frame_s& frame) {
    // Code 2 is a spring, as in the condition that the IFC writer makes of it.
    const auto isElastic = [](const Restraint_s& r) { return std::ranges::count(r.code, 2) > 0; };
    std::string text;
    if (!diaphragmsOf(frame).empty()) text += "- rigid diaphragms are left out\n";
    // The remaining losses concern CIS/2 alone; IFC has a place for these.
    if (format == IFC) return text;
    if (std::ranges::any_of(model.members, [](const ExchangeMember_s& m) { return m.slab.has_value(); }))
        text += "- the slabs of composite beams are left out\n";
    if (std::ranges::any_of(model.members, [](const ExchangeMember_s& m) { return changesAlong(m.profile); }))
        text += "- each piece of a tapered part names the profile of the whole\n";
    if (!model.cases.empty()) text += "- loads and their combinations are left out\n";
    // The projection gives -1, 0 or 1, and anything but 0 marks a member that carries one way
    // only.
    if (std::ranges::any_of(model.members, &ExchangeMember_s::onlyCarries))
        text += "- members that carry only tension or only compression carry both\n";
    if (std::ranges::any_of(model.nodes, [&](const ExchangeNode_s& node) { return node.supported && isElastic(node.support); }) ||
        std::ranges::any_of(model.members, [&](const ExchangeMember_s& m) { return isElastic(m.release[0]) || isElastic(m.release[1]); }))
        text += "- elastic supports and ends are written as fixed ones\n";
    if (std::ranges::any_of(model.nodes, [](const ExchangeNode_s& node) { return node.supported && geometry::Length(node.x) > 0.5; }))
        text += "- turned supports hold along the global axes\n";
    return text;
}

}  // namespace

std::string AnalysisModel_i::GetTransferProblem() { return data->transferProblem; }
std::string AnalysisModel_i::GetTransferNote() { return data->transferNote; }

// Writes the model to a file and returns whether that worked. The problem is cleared at the start
// and says why it failed; the note lists what was left out and is set even if the export fails
// afterwards.
bool AnalysisModel_i::Export(int format, const std::string& path) {
    data->transferProblem.clear();
    const nlohmann::json input = engineInputOf(*this, data->Frame(), data->Loads());
    Names_t names;
    for (const nlohmann::json& one : input.at("cases"))
        if (LoadGroup_s group; GetLoadGroup(one.at("id"), group)) names[one.at("id")] = group.name;
    // Combinations have negative identifiers in the input, which keeps them apart from load groups
    // in one map: -3 is looked up as combination 3 but stored under -3.
    for (const nlohmann::json& one : input.at("combinations"))
        if (LoadCombination_c combination; GetCombination(-one.at("id").get<int>(), combination)) names[one.at("id")] = combination.name;
    // Sections and materials are gathered for IFC only, as the CIS/2 writer names profiles and
    // materials without values.
    const Exchange_s model = exchangeOf(GetName(), forPrograms(*this, data->Frame()), &input, names, format == IFC ? this : nullptr);
    data->transferNote = simplifiedIn(format, model, data->Frame());
    const auto isStrain = [](const Load_s& load) { return load.kind == LOAD_TEMPERATURE && load.strain != 0; };
    if (format == IFC && std::ranges::any_of(data->Loads(), isStrain)) data->transferNote += "- initial elongations are left out\n";
    if (format == IFC && !GetOutdatedCombinationKinds().empty())
        data->transferNote += "- load combinations are those of other load groups or factors than today's: generate them again\n";
    if (format == IFC && !GetUncombinedGroups().empty()) data->transferNote += "- some load groups are in no load combination\n";
    if (model.members.empty()) data->transferProblem = "the analysis model has no members";
    // Set after the check for members, so an unknown format is the message that remains if both
    // apply.
    if (format != CIS2 && format != IFC) data->transferProblem = "the format is not known";
    std::error_code error;
    // The error is not looked at here: if the folder could not be made, writing the file fails and
    // reports it.
    std::filesystem::create_directories(std::filesystem::path(path).parent_path(), error);
    // With a problem already known nothing is written, so an existing file is not replaced by an
    // empty one.
    if (data->transferProblem.empty() && !(format == IFC ? WriteIfc(model, path) : WriteCis2(model, path)))
        data->transferProblem = "the file cannot be written";
    if (!data->transferProblem.empty()) return false;
    // Comes after the file is written, so a failed export does not count as sent.
    RememberSent(*this, model);
    if (std::ranges::count(model.members, rigidLink, &ExchangeMember_s::profile))
        logPrintf(2, "%s: profile %s stands for rigid links\n", path.c_str(), rigidLink);
    if (!data->transferNote.empty()) logPrintf(2, "%s:\n%s", path.c_str(), data->transferNote.c_str());
    return true;
}

// The part must exist, as the result of the lookup is used at once. The key rests on the part's
// own identifier and the number of the piece, not on the name of the model.
std::string KeyOf(int part, int piece) { return keyOf(db().Find(part)->guid.Text() + '/' + std::to_string(piece)); }

// The model as Export would build it but without loads and sections, made by the same steps, so
// that keys and node indexes agree with those of an exported file.
Exchange_s ExchangeOf(AnalysisModel_i& model, const Frame_s& frame) { return exchangeOf(model.GetName(), forPrograms(model, frame)); }

}  // namespace analysis
