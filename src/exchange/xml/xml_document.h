#pragma once

// The document of the XML model transfer. Two forms: the plain one, and an extended one for viewers.

#include <tinyxml2.h>

#include <functional>
#include <optional>
#include <string>

#include "exchange/xml/xml_part.h"

struct qzXMLPartTexts_s {    // what stands on a part besides its geometry
    std::string number{};    // "A/1 (P/7)"
    bool isTooltip = false;  // the number is a text of the viewer: it tells name and material, too
    std::optional<int> colour{};
    bool isNumbered = true;
};

class qzXMLWriter_c {
public:
    qzXMLWriter_c(bool isExtended, qzXMLUnits_c, const std::string& guid, const std::string& name);

    tinyxml2::XMLElement* Part(tinyxml2::XMLElement& parent, const qzXMLPart_c&, const qzXMLPartTexts_s&);
    void Vertex(tinyxml2::XMLElement& polygon, const qzXMLVertex_c&);
    void Vector(tinyxml2::XMLElement& parent, const char* name, const Vector_c& millimetres);  // never in other units
    tinyxml2::XMLElement& Structure() { return *structure; }
    tinyxml2::XMLElement& Profiles() { return *profiles; }  // only of the extended form
    bool Save(const std::string& path, bool isCompact) const;

    // For many parts: each goes from here into the file as soon as it is written.
    bool SaveWithParts(const std::string& path, const std::function<void(const std::function<void(tinyxml2::XMLElement&)>& finish)>& write);

private:
    std::string Length(double) const;
    void Location(tinyxml2::XMLElement& parent, const qzXMLLocation_c&);
    void Planes(tinyxml2::XMLElement& parent, const qzXMLPart_c&, bool areFittings);

    tinyxml2::XMLDocument document;
    const qzXMLUnits_c units;
    tinyxml2::XMLElement *structure = nullptr, *profiles = nullptr;
};

// All parts of a file; none, and a reason with its line, when something in it is wrong.
std::optional<std::vector<qzXMLPart_c>> qzReadXMLParts(const std::string& text, std::string& why,
                                                       bool& isUnitKnown);  // else its lengths are taken as millimetres
