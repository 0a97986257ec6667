#pragma once

// What views need of the objects inside reference models.

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "geometry/plain.h"

namespace model {

struct ReferenceColour_s {
    uint8_t red = 255, green = 255, blue = 255, alpha = 255;
    bool twoSided = false;
};

struct ReferenceShape_s {  // metres, in the file's own system
    Vector_c origin;       // of the points and the lines
    std::vector<float> points;
    std::vector<int> triangles;
    std::vector<float> lines;  // pairs of points
    double lineWidth = 0;
    std::optional<ReferenceColour_s> colour;
    std::vector<int> edges{};  // pairs of points of the mesh

    double scale = 1;             // of its reference model
    geoTransformation_t place{};  // from the file's system, scaled and in millimetres, to the global one
};
// Of an object inside a reference model, or of a model's piece by its number in the file, from 1. Nothing: it has no geometry, or the file
// is not read.
std::optional<ReferenceShape_s> GetReferenceShape(int object, int piece = 0);
int GetReferencePieceCount(int model);
geometry::Extrema_c GetReferenceBox(int object, int piece = 0);  // global; empty when there is nothing. Also of a whole model
geoTransformation_t GetReferenceSystem(int model);               // in which a reference model stands, without its scale
// Of what a reference model's file shows in a box of that system. It is the same in every session. 0: the file can't be read
uint64_t GetReferenceDigest(int model, const geoTransformation_t& system, const geometry::Extrema_c& box);
int GetReferenceReadings();                           // grows when a file is read
int GetForeignObject(int object, int piece = 0);      // its identifier in the import library; -1: unknown
std::vector<std::string> GetMissingReferenceFiles();  // that reference models name, but that are out of reach
std::vector<std::string> GetReferenceFilesChangedSinceSave();
std::vector<int> GetOutdatedReferences();           // reference models that show their file as it was before somebody replaced it
std::vector<std::string> TakeFaultsOfReferences();  // of files that views asked for and could not be read, each with its reason, once
std::vector<int> GetReplacedReferences();           // those of them whose new file nobody has tried to read

// Reads a reference model's file again. False, with the reason, when that can't be done or the progress function says so.
bool LoadReference(int model, const std::function<bool(int done, int total)>& progress = {}, std::string* fault = nullptr);

std::string GetComparedFile(int model);  // that its changes are shown against; empty: they are not
// Its pieces become objects of the model; how many are new. `progress` gets the number of all, before each.
int SubdivideReference(int model, const std::function<void(int count)>& progress = {});

struct ReferencePick_s {
    std::vector<std::pair<int, int>> pieces;  // objects of the model with their sub-identifiers
    geometry::Extrema_c box;                  // global
    std::string entity;                       // "IfcBeam"; empty for other formats
};
// All that a pick of this object means at a level of the file's tree. Nothing: it is no object of a file that is read.
std::optional<ReferencePick_s> GetReferencePick(int object, int sub, int level, bool ofSubObjects);

}  // namespace model
