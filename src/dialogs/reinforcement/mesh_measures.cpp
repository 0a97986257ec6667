/*
 * Moves the measures of catalog meshes into dialog records and finds the catalog mesh that fits a
 * record. Both ways go through diaTakeMesh, which copies the catalog's values and then lets
 * diaSettleMesh derive the dependent ones. The search therefore compares a record with settled
 * values and not with the raw catalog entry.
 */
#include "dialogs/reinforcement/mesh_measures.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "fundora/text.h"

namespace {

using Values_t = dia_rebar_mesh_attr_t;

// Lengths and pitches up to about this size count as zero; it also absorbs rounding in the
// division below.
constexpr double little = 0.0001;

// Drops trailing zeros, so 8.0 becomes "8" and 5.5 stays "5.5". Sizes are compared as texts, so
// all of them have to be made this way.
std::string sizeText(double diameter) { return tools::FormatText("%.10g", diameter); }

}  // namespace

void diaTakeMesh(const catalogs::Mesh_s& mesh, Values_t& values) {
    tools::CopyUtf8(values.aMeshCatalogType, mesh.name);
    tools::CopyUtf8(values.grade, mesh.grade);
    tools::CopyUtf8(values.LongitudinalDiameter, sizeText(mesh.longDiameter));
    tools::CopyUtf8(values.CrossDiameter, sizeText(mesh.crossDiameter));
    tools::CopyUtf8(values.SpacingX, mesh.longPitches);
    tools::CopyUtf8(values.SpacingY, mesh.crossPitches);
    values.LeftOverhangLongitudinal = mesh.longLeft;
    values.RightOverhangLongitudinal = mesh.longRight;
    values.LeftOverhangCross = mesh.crossLeft;
    values.RightOverhangCross = mesh.crossRight;
    values.length = mesh.length;
    values.width = mesh.width;
    // Just a first assumption: diaSettleMesh turns it into VaryingSpacing when a list has several
    // distances or the mesh has no size.
    values.SpacingType = ExactSpacing;
    diaSettleMesh(values);
}

// The size must be written as sizeText writes it, so "8.0" would not match a wire of 8. Without a
// catalog the answer is false.
bool diaIsWireOfMesh(const std::string& grade, const std::string& size) {
    catalogs::MeshCatalog_i* const catalog = catalogs::GetMeshCatalog();
    return catalog && std::ranges::any_of(catalog->All(), [&](const catalogs::Mesh_s& mesh) {
               return mesh.grade == grade && (sizeText(mesh.longDiameter) == size || sizeText(mesh.crossDiameter) == size);
           });
}

void diaSettleMesh(Values_t& values) {
    for (double Values_t::*overhang : {&Values_t::LeftOverhangLongitudinal, &Values_t::LeftOverhangCross,
                                       &Values_t::RightOverhangLongitudinal, &Values_t::RightOverhangCross})
        values.*overhang = std::max(values.*overhang, 0.0);
    const std::vector<double> longitudinal = diaRebarDistances(values.SpacingX), cross = diaRebarDistances(values.SpacingY);
    // One pitch and a size are both needed to compute overhangs; if either is missing, the size
    // has to follow from the distances.
    if (longitudinal.size() > 1 || cross.size() > 1 || values.length < little || values.width < little) values.SpacingType = VaryingSpacing;
    if (values.SpacingType == VaryingSpacing) {
        const auto sum = [](const std::vector<double>& list) { return std::accumulate(list.begin(), list.end(), 0.0); };
        // Cross wires are spaced along the length, so their distances add up to it: overhangs of
        // 25 and 25 with "150 200" between give 400.
        values.length = values.LeftOverhangLongitudinal + sum(cross) + values.RightOverhangLongitudinal;
        values.width = values.LeftOverhangCross + sum(longitudinal) + values.RightOverhangCross;
        return;
    }
    // Keeps the division below from a pitch of zero; the overhangs then stay as they are.
    if (longitudinal.empty() || cross.empty() || longitudinal[0] <= little || cross[0] <= little) return;
    // What is left after the last whole pitch. Size 1000, left 25 and pitch 150 fit 6 pitches and
    // leave 75. With left 100 the 900 would fit exactly 6, but subtracting the tolerance makes it
    // 5, so the overhang is 150 and not zero.
    const auto rest = [](double size, double left, double pitch) {
        return size - left - std::trunc((size - left - little) / pitch) * pitch;
    };
    values.RightOverhangLongitudinal = rest(values.length, values.LeftOverhangLongitudinal, cross[0]);
    values.RightOverhangCross = rest(values.width, values.LeftOverhangCross, longitudinal[0]);
}

std::span<const catalogs::Mesh_s>::iterator diaFindMesh(std::span<const catalogs::Mesh_s> meshes, const Values_t& values,
                                                        bool hasSizeOfItsOwn) {
    return std::ranges::find_if(meshes, [&](const catalogs::Mesh_s& mesh) {
        // Starting from a copy of the record makes members that the catalog does not give equal on
        // both sides.
        Values_t its = values;
        diaTakeMesh(mesh, its);
        const auto same = [&](auto... members) { return ((std::abs(its.*members - values.*members) < 0.01) && ...); };
        const auto sameText = [&](auto... members) { return ((std::string(its.*members) == values.*members) && ...); };
        // Distances are compared as parsed numbers, so the spelling of the lists does not matter.
        // The right overhangs are left out of the comparison.
        return sameText(&Values_t::grade, &Values_t::LongitudinalDiameter, &Values_t::CrossDiameter) &&
               diaRebarDistances(its.SpacingX) == diaRebarDistances(values.SpacingX) &&
               diaRebarDistances(its.SpacingY) == diaRebarDistances(values.SpacingY) &&
               same(&Values_t::LeftOverhangLongitudinal, &Values_t::LeftOverhangCross) &&
               (!hasSizeOfItsOwn || same(&Values_t::length, &Values_t::width));
    });
}
