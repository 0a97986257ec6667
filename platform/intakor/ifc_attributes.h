#pragma once

// Units, properties, materials and owners of IFC files. For the library's own sources.

#include <map>
#include <string>

#include "intakor/content.h"
#include "intakor/step.h"

namespace Intakor {

class IfcAttributes_c {
public:
    IfcAttributes_c(const step::File_c& file, Content_s& content);

    double GetUnit(const std::string& kind) const;  // "LENGTHUNIT"…: in metres, radians, m², m³, kilograms
    Row_s RowOf(int product, const step::Entity_s&);
    Colour_s ColourOf(int item, int product, bool* isFound) const;  // of the item, else of the product's material

private:
    double factorOf(int unit) const;
    int setOf(int id);  // in the content; -1: it has no properties
    Intaka::IFC2X3PropertySet properties(std::span<const step::Value_s>, int depth) const;
    Intaka::IFC2X3PropertySingleValue single(const step::Value_s&, int unit) const;
    std::optional<Colour_s> styleOf(const step::Value_s& style, int depth) const;
    Product_s ownerOf(int history);
    void addMaterial(int id, Row_s&) const;
    std::optional<Rgba_t> materialColour(int material) const;

    const step::File_c& file;
    Content_s& content;
    std::map<std::string, double, std::less<>> units;
    std::map<int, std::vector<int>> setsOf;  // by product, in file order; first its own, then its type's
    std::map<int, int> materialOf, known;
    std::map<int, Colour_s> styles, materialStyles;
    std::map<int, Product_s> owners;
    mutable int leftInSet = 0;
};

const std::string& IfcName(std::string_view upperCase);  // "IFCBEAM": "IfcBeam"

}  // namespace Intakor
