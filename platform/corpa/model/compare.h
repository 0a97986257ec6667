#pragma once

// When are two parts, bars or assemblies the same? Equal objects have equal keys. Only for the sources of this folder.
//
// A part is first described by its records, in its own system: that is cheap, and parts that were made in the same way agree. Parts that
// differ there may still have the same shape (drawn from the other end, or cut in another order); so each different description gets one
// solid, and solids are compared in a place and direction of their own.
//
// What the settings mean, as a detailer expects it from their labels:
//   tolerance         steel parts (and parts of unknown material), and their places in an assembly
//   tolerance1        the same of concrete parts
//   tolerance2        the legs of bars, and the places of bars in their part
//   tolerance3        all else: parts of other materials, places of embedded objects, outlines of treatments, paths of welds
//   checks[0]         reinforcement tells parts and cast units apart; bars get their own numbers in any case
//   checks[1]         so do embedded objects: what a cast unit holds that is not concrete. Other sub-assemblies always count
//   checks[2]         so does surface treatment
//   check4            so do the welds between the parts of an assembly
//   …Orientation      a part that is turned round is another one
// Lengths are rounded to the tolerance: what differs by more never shares a key, what differs by less mostly does. Whether it does so where
// the keys differ, the forms tell (forms.h). Holes are drilled in the sizes that they have.

#include <algorithm>
#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "corpa/model/forms.h"
#include "corpa/model/numbering.h"
#include "corpa/model/round_bodies.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "geometry/plain.h"
#include "voluma/solid.h"

namespace model {

using Hash_t = std::array<uint64_t, 2>;
struct HashOfHash_s {
    size_t operator()(const Hash_t& hash) const { return hash[0]; }
};
Hash_t hashOf(std::string_view bytes);
std::string textOfHash(const Hash_t&);  // 32 characters

// By what numbers are given. It is kept with the model: under another one all numbers have to be checked.
struct Basis_s {
    Basis_s() = default;
    explicit Basis_s(const numbering::Settings_s&);
    static const Basis_s& Stored();
    static Basis_s Of(const store::Store_c&);  // another model
    void Store() const;
    std::string Text() const;  // the same for equal ones
    friend bool operator==(const Basis_s&, const Basis_s&) = default;

    bool bars = true, embeds = true, treatments = true, welds = false;
    bool HasSameTolerances(const Basis_s&) const;
    void GiveTolerances(numbering::Settings_s&) const;

    int marks = 0;                        // markRules() of that time
    std::string others;                   // the settings and family flags that decide nothing about which objects count
    std::vector<std::string> attributes;  // user attributes, sorted
};

// Marks and lines that show the workshop where others are welded on: parts with different ones can't share a file. 0 while none are made.
int markRules();

std::string HoleSizesOf(int part);               // each once; empty: it has none
std::string CamberOfStraight(const db_part_s&);  // for the workshop: the model doesn't show it. Empty: it has none
bool HasOpenings(int mesh);                      // that are cut into it, as into its part
bool IsStraightBar(int bars);                    // what its dialog kept as the radius of bends says nothing

class Comparer_c {  // for one run: what it has seen of the model must not change meanwhile
public:
    explicit Comparer_c(const numbering::Settings_s& settings) : settings(settings) {}

    // As drawn: equal bars that are drawn or grouped in another way may differ, and equal round bodies that were turned about their axes;
    // holes may differ by the tolerance. So all were compared in models of before.
    Hash_t PartKey(int part, bool isAsDrawn = false);
    Hash_t BarKey(int bar, bool isAsDrawn = false);
    // By the numbers of the members, which `numberOf` tells, and by their places at the main part.
    Hash_t AssemblyKey(int assembly, const std::function<std::string(int member)>& numberOf) {
        std::vector<geoMatrix4x3_t> places;
        return AssemblyKey(assembly, numberOf, places);
    }

    // From the model's system to where equal parts, or assemblies, look the same. Several when it does so in each.
    std::vector<geoMatrix4x3_t> PlacesOf(int object, const std::function<std::string(int member)>& numberOf);

    // To hold objects against each other within the tolerance, whatever their keys; by the numbers of the members, as above. Each form is
    // one way to see the object. None: only its key tells what it is.
    std::vector<Form_s> FormsOf(int object, const std::function<std::string(int member)>& numberOf);
    // Equal for all that could be alike, and quick to have.
    std::string RoughText(int object, const std::function<std::string(int member)>& numberOf);
    double SpanOf(int object);  // the distance of its outermost corners, 0: unknown. That of alike ones differs by few tolerances
    double LargestTolerance() const {
        return std::max({Tolerance(settings.tolerance), Tolerance(settings.tolerance1), Tolerance(settings.tolerance2),
                         Tolerance(settings.tolerance3)});
    }
    bool AreAlike(int a, int b, const std::function<std::string(int member)>& numberOf) {
        Likeness_c likeness;
        return likeness.Take(FormsOf(a, numberOf)) && likeness.Holds(FormsOf(b, numberOf));
    }

    Hash_t Shape(int part);                    // geometry alone
    void IgnoreMarks() { seesMarks = false; }  // that show where others are welded on
    std::string MemberText(int object);        // what it is, and where it lies at the main part of its assembly
    const std::string& ProfileName(const std::string& profile);

private:
    struct Shape_s {
        Hash_t key{};
        std::vector<geoMatrix4x3_t> places;  // from the part's own system; several when the shape looks the same in each
        double reach = 1;                    // the power of two above its size
        double span = 0;                     // see SpanOf
        std::optional<Axis_s> axis{};        // in the part's own system: it looks the same from all around
    };
    struct Place_s {  // a part in the model
        geoTransformation_t system;
        const Shape_s* shape = nullptr;
    };
    struct Content_s {  // a part with what lies in and on it
        Hash_t shape{};
        double reach = 1;
        std::string inside;
        std::vector<geoMatrix4x3_t> places;  // from the model's system: those of the shape in which the rest looks the same, too
        std::optional<Axis_s> axis{};        // it may be turned around this one as well
    };
    Hash_t AssemblyKey(int assembly, const std::function<std::string(int member)>& numberOf, std::vector<geoMatrix4x3_t>& places);
    Place_s Look(int part, bool isAsDrawn = false);
    Shape_s MakeShape(int part, const geoTransformation_t& system, const Hash_t& description, double tolerance, bool isAsDrawn,
                      bool tellsHoleSizes);
    Content_s Content(int part, bool isAsDrawn = false);
    static std::vector<geoMatrix4x3_t> PlacesTowards(const Content_s&, const std::vector<Vector_c>& leaders);
    static std::vector<Vector_c> LeadersOf(const Content_s&);
    static std::string PlaceText(const Content_s&, const geoMatrix4x3_t& toMain, double tolerance);
    std::string Inside(const Ids_t& objects, const geoTransformation_t& system, const geoMatrix4x3_t& place) const;
    const std::vector<Hash_t>& BarsIn(const Ids_t& bars, const Place_s& part);
    double Tolerance(double wanted) const;
    double ToleranceOf(int part);
    std::string FreeAttributes(int object);
    std::string WhatPartIs(int part);  // all that is no shape
    std::string WhatBarIs(int bar, bool isAsDrawn = false);
    std::vector<Form_s> FormsOfPart(int part);
    std::vector<Form_s> FormsOfBar(int bar);
    std::vector<Form_s> FormsOfAssembly(int assembly, const std::function<std::string(int member)>& numberOf);
    bool KeepsDirection(int part, const geoTransformation_t& system) const;

    const numbering::Settings_s& settings;
    bool seesMarks = true;
    bool isOfBefore = false;                                              // while a key is made as programs of before did
    std::unordered_map<Hash_t, Shape_s, HashOfHash_s> shapes;             // by description
    std::unordered_map<Hash_t, std::vector<Hash_t>, HashOfHash_s> casts;  // by the records, as seen from their part
    std::unordered_map<std::string, std::string> profiles;
};

// Systems that the solid itself suggests, from the model's: along the longest edges of its largest faces; also of those that could be the
// longest and largest in a solid that differs by the tolerance.
std::vector<geoMatrix4x3_t> suggestedPlaces(const solids::Solid_c&, size_t most = 64, double tolerance = 0);

Ids_t membersOf(int assembly);  // parts and bars

Ids_t membersBelow(int assembly);  // those of its sub-assemblies, at any depth
Ids_t embedsOf(int assembly);      // the parts and sub-assemblies of a cast unit that are not concrete

// A number that changes with everything that numbering looks at, and not with the object's place or other attributes. It is kept with the
// model: an object whose state is still the same needs no new number. Models of before know less of strands, meshes and
// tapered groups.
enum StateRules_e {
    STATE_NOW,
    STATE_WITHOUT_OPENINGS,  // as before meshes were known by them
    STATE_WITHOUT_EXTENTS,   // as before these of bars, and studs, counted
};
int stateOf(int object, const Basis_s& = Basis_s::Stored(), StateRules_e = STATE_NOW);

}  // namespace model
