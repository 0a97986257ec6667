#pragma once

// The bodies of IFC products, built and cut with the solids library. For the library's own sources.

#include <string>
#include <vector>

#include "intakor/ifc_profiles.h"
#include "intakor/limits.h"
#include "voluma/mesh.h"

namespace Intakor {

struct IfcShape_s {
    std::vector<solids::Mesh_s> bodies;  // millimetres, in the product's own system
    std::vector<Vector_c> lines;         // pairs
    std::string fault;                   // what could not be built
    int styled = 0;                      // the item whose colour counts; 0: none was built
    void Add(IfcShape_s&&);
};

struct IfcMapping_s {
    int representation = 0;  // 0: it is incomplete
    geoMatrix4x3_t place;
    bool isScaled = false;  // or mirrored
};

class IfcBodies_c {
public:
    explicit IfcBodies_c(const IfcCurves_c& curves) : curves(curves), file(curves.file) {}
    IfcShape_s Item(int id, int depth = 0) const;  // of a representation
    void BeginObject() { inObject = 0; }
    bool IsObjectTooLarge() const { return inObject > mostInObject; }  // what there is of it is then no whole body
    bool IsFileTooLarge() const { return inFile > mostInFile; }
    IfcMapping_s Mapping(const step::Entity_s& mappedItem) const;
    // What is common to opening and body goes away. False when a body could not be cut; it is then whole.
    static bool Cut(IfcShape_s&, const std::vector<solids::Mesh_s>& tools);

private:
    using Mesh_t = solids::Mesh_s;
    std::vector<IfcArea_s> farEnd(const step::Entity_s&, std::vector<IfcArea_s>& areas, IfcShape_s&) const;
    void extrusion(const step::Entity_s&, IfcShape_s&) const;
    void revolution(const step::Entity_s&, IfcShape_s&) const;
    void pipe(const step::Entity_s&, IfcShape_s&) const;
    void shell(int id, IfcShape_s&) const;
    void faceSet(const step::Entity_s&, IfcShape_s&) const;
    void block(const step::Entity_s&, IfcShape_s&) const;
    void boolean(const step::Entity_s&, IfcShape_s&, int depth) const;
    bool halfSpace(const step::Entity_s&, IfcShape_s& first, bool isTakenAway) const;
    std::vector<Vector_c> loop(int id) const;
    std::vector<Vector_c> edge(int id) const;

    const IfcCurves_c& curves;
    const step::File_c& file;
    mutable int leftInItem = 0;
    mutable size_t inObject = 0, inFile = 0;  // faces that were made
};

void Move(solids::Mesh_s&, const geoMatrix4x3_t&);  // also mirrored and scaled

}  // namespace Intakor
