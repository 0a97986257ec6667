/*
 * Turns parts into the XML of the model transfer and back with tinyxml2. The writer sets up the
 * tree in its constructor, callers hang parts under it, and it is saved whole or part by part. The
 * reader parses a text, walks the Part elements under Structure and fills a record for each beam
 * or plate. Both sides share the word lists, whose positions are the codes kept in the records.
 * Lengths are divided by the unit's factor when written and multiplied by it when read.
 */
#include "exchange/xml/xml_document.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "base/tools/dstring.h"
#include "base/tools/xml_helpers.h"
#include "exchange/api/output_file.h"
#include "exchange/api/sender.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"

using tinyxml2::XMLElement;
using tools::FormatText;

namespace {

// A word's position is its code in a vertex: ROUND is 2. Vertex writes by it and Code finds it
// again, so a new word goes to the end, and the bound of 8 in Vertex moves with it.
constexpr const char* chamfers[] = {"NONE", "BEVEL", "ROUND", "ROUND_NOTCH", "CURVED", "STRAIGHT_NOTCH", "PARALLEL_NOTCH", "LONG_NOTCH"};
constexpr const char* planeWords[] = {"", "BOTTOM", "TOP"};
constexpr const char* depthWords[] = {"", "FRONT", "BACK"};
constexpr double leastOffset = 0.0001;

// Trailing zeros go only as far as the fourth decimal: with most = 7, 12.5 becomes 12.5000, while
// 3.9370079 keeps all seven.
std::string number(double value, int most) {  // four decimals, more where they count
    std::string text = FormatText("%.*f", most, value);
    while (text.size() - text.find('.') > 5 && text.back() == '0') text.pop_back();
    // A tiny negative value is rounded to -0.0000; with no digit but 0 it loses its sign.
    return text.starts_with('-') && text.find_first_not_of("-0.") == text.npos ? text.substr(1) : text;
}

std::string printable(std::string text) {  // XML has no place for control characters
    // Bytes of UTF-8 above 127 are negative where char is signed; without the cast they would
    // count as control characters and turn into blanks. A carriage return does become a blank.
    for (char& c : text)
        if ((unsigned char)c < ' ' && c != '\n' && c != '\t') c = ' ';
    return text;
}

void addText(XMLElement& parent, const char* name, const std::string& text) {
    parent.InsertNewChildElement(name)->SetText(printable(text).c_str());
}

void setVector(XMLElement& parent, const std::string& x, const std::string& y, const std::string& z) {
    XMLElement* const vector = parent.InsertNewChildElement("Vector3D");
    vector->SetAttribute("X", x.c_str());
    vector->SetAttribute("Y", y.c_str());
    vector->SetAttribute("Z", z.c_str());
}

}  // namespace

// --- Writing

qzXMLWriter_c::qzXMLWriter_c(bool isExtended, qzXMLUnits_c units, const std::string& guid, const std::string& name) : units(units) {
    document.InsertEndChild(document.NewDeclaration("xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"no\""));
    document.InsertEndChild(document.NewUnknown(isExtended ? "DOCTYPE BramixModel SYSTEM \"BramixModelEx.dtd\""
                                                           : "DOCTYPE BramixModel SYSTEM \"BramixModel.dtd\""));
    XMLElement* const root = document.NewElement("BramixModel");
    document.InsertEndChild(root);
    if (isExtended) profiles = root->InsertNewChildElement("Profiles");
    if (!isExtended) root->InsertNewComment((' ' + qzSenderComment() + ' ').c_str());
    structure = root->InsertNewChildElement("Structure");
    structure->SetAttribute("Id", guid.c_str());
    structure->SetAttribute("LinearUnit", units.Name());
    // With this child Structure is never empty, so its closing tag is printed on a line of its
    // own, which SaveWithParts looks for.
    addText(*structure, "Name", name);
}

bool qzXMLWriter_c::Save(const std::string& path, bool isCompact) const {
    tinyxml2::XMLPrinter printer(nullptr, isCompact);
    document.Print(&printer);
    std::string text(printer.CStr(), size_t(printer.CStrSize()) - 1);
    // The compact printer puts in no line breaks of its own, so each one found here belongs to a
    // text or an attribute. In the indented form the same step would also hit the breaks between
    // elements.
    if (isCompact) StdStringReplaceAll(text, "\n", "&#10;");  // those of tooltips: readers take a plain one in an attribute for a blank
    return tools::SaveFile(path, text);
}

// Prints the document without its parts as a frame, cuts it before the closing tag of Structure
// and writes the parts in between. An element added to Structure meanwhile but not handed to the
// callback does not reach the file, as the frame is printed first.
bool qzXMLWriter_c::SaveWithParts(const std::string& path, const std::function<void(const std::function<void(XMLElement&)>&)>& write) {
    tinyxml2::XMLPrinter frame;
    document.Print(&frame);
    const std::string_view whole(frame.CStr()), end = "    </Structure>";
    const size_t behindParts = whole.rfind(end);
    OutputFile_c out(path);
    out += whole.substr(0, behindParts);
    // Parts lie two levels deep, below the root and Structure, so the printer indents them by
    // eight blanks.
    constexpr int depth = 2;
    tinyxml2::XMLPrinter printer(nullptr, false, depth);
    write([&](XMLElement& part) {
        part.Accept(&printer);
        out += printer.CStr();
        out += "\n";
        printer.ClearBuffer();
        // Gives back the memory of the part, so a caller must not touch it after the callback. It
        // has to be a direct child of Structure.
        structure->DeleteChild(&part);
    });
    out += whole.substr(behindParts);
    return out.Close();
}

// The factor is the number of millimetres in one unit. With a factor of 25.4, 100 becomes
// 3.9370079; four decimals could be off by 0.00005 * 25.4 = 0.00127 mm.
std::string qzXMLWriter_c::Length(double length) const { return number(length / units.Factor(), units.Factor() == 1 ? 4 : 7); }

void qzXMLWriter_c::Vector(XMLElement& parent, const char* name, const Vector_c& p) {
    setVector(*parent.InsertNewChildElement(name), number(p.x, 4), number(p.y, 4), number(p.z, 4));
}

void qzXMLWriter_c::Location(XMLElement& parent, const qzXMLLocation_c& at) {
    XMLElement* const location = parent.InsertNewChildElement("Location");
    setVector(*location->InsertNewChildElement("Origin"), Length(at.origin.x), Length(at.origin.y), Length(at.origin.z));
    // An error of 0.00005 in a direction, as four decimals allow, would move the end of a part
    // 20000 long by 1; ten decimals leave 0.000001.
    constexpr int exact = 10;  // a long part ends far from its origin
    for (const auto& [name, axis] : {std::pair("XAxis", at.x), {"YAxis", at.y}})
        setVector(*location->InsertNewChildElement(name), number(axis.x, exact), number(axis.y, exact), number(axis.z, exact));
}

void qzXMLWriter_c::Vertex(XMLElement& polygon, const qzXMLVertex_c& vertex) {
    XMLElement* const element = polygon.InsertNewChildElement("Vertex");
    // Code 0 leaves all three attributes out, and they are read as 0 again. A code outside 1 to 7
    // is written as NONE but keeps its dimensions.
    if (vertex.chamfer) {
        element->SetAttribute("ChamferDim1", Length(vertex.x).c_str());
        element->SetAttribute("ChamferDim2", Length(vertex.y).c_str());
        element->SetAttribute("ChamferType", chamfers[vertex.chamfer > 0 && vertex.chamfer < 8 ? vertex.chamfer : 0]);
    }
    setVector(*element, Length(vertex.p.x), Length(vertex.p.y), Length(vertex.p.z));
}

// Cut planes go under Part, fitting planes under Beam, and the reader looks for them in the same
// places. A plate gets only its cut planes.
void qzXMLWriter_c::Planes(XMLElement& parent, const qzXMLPart_c& part, bool areFittings) {
    for (const qzXMLPlane_c& plane : part.planes) {
        if (plane.isFitting != areFittings) continue;
        XMLElement* const element = parent.InsertNewChildElement(areFittings ? "FittingPlane" : "CutPlane");
        element->SetAttribute("Id", plane.guid.c_str());
        Location(*element, plane.location);
    }
}

XMLElement* qzXMLWriter_c::Part(XMLElement& parent, const qzXMLPart_c& part, const qzXMLPartTexts_s& texts) {
    XMLElement* const element = parent.InsertNewChildElement("Part");
    element->SetAttribute("Id", part.guid.c_str());
    if (texts.colour) element->SetAttribute("Class", *texts.colour);
    if (texts.isNumbered) {
        element->SetAttribute("PartNumber", printable(texts.number).c_str());
        element->SetAttribute("PartNumberSerie", part.start);
        element->SetAttribute("PartNumberPrefix", printable(part.prefix).c_str());
    }
    if (!texts.isTooltip) {
        addText(*element, "Material", part.material);
        addText(*element, "Name", part.name);
    }
    Location(*element, part.location);
    Planes(*element, part, false);

    // An offset of up to 0.0001 mm either way is left out, since a missing attribute is read as 0.
    const auto offset = [&](XMLElement& to, const char* name, double value) {
        if (std::abs(value) > leastOffset) to.SetAttribute(name, Length(value).c_str());
    };
    if (part.kind == qzXMLPart_c::ContourPlate) {
        XMLElement* const plate = element->InsertNewChildElement("ContourPlate");
        XMLElement* const polygon = plate->InsertNewChildElement("Polygon");
        for (const qzXMLVertex_c& vertex : part.vertices) Vertex(*polygon, vertex);
        plate->SetAttribute("Thickness", Length(part.thickness).c_str());
        if (part.depth) plate->SetAttribute("PlateZReference", depthWords[part.depth]);
        offset(*plate, "PlateZOffset", part.offsetZ);
        return element;
    }
    XMLElement* const beam = element->InsertNewChildElement("Beam");
    addText(*beam, "SectionName", part.profile);
    beam->SetAttribute("Length", Length(part.length).c_str());
    offset(*beam, "SectionYOffset", part.offsetY);
    if (part.plane) beam->SetAttribute("SectionYReference", planeWords[part.plane]);
    // The sign is turned for beams only, and the reader turns it back in Beam. PlateZOffset keeps
    // its sign on both sides.
    offset(*beam, "SectionZOffset", -part.offsetZ);
    if (part.depth) beam->SetAttribute("SectionZReference", depthWords[part.depth]);
    Planes(*beam, part, true);
    if (part.kind == qzXMLPart_c::PolyBeam) {
        XMLElement* const line = beam->InsertNewChildElement("PolyBeam")->InsertNewChildElement("Polyline");
        for (const qzXMLVertex_c& vertex : part.vertices) Vertex(*line, vertex);
    }
    if (part.kind == qzXMLPart_c::CurvedBeam) {
        XMLElement* const curve = beam->InsertNewChildElement("CurvedBeam");
        curve->SetAttribute("Plane", part.bendsInXY ? "XY" : "XZ");
        // Stays in millimetres when lengths are in other units, as the reader takes it without the
        // factor.
        curve->SetAttribute("Radius", number(part.radius, 4).c_str());
    }
    return element;
}

// --- Reading

namespace {

// Takes the last run of digits: in the example that is 7, the number in brackets. In a text of
// digits only, nothing stands before them, npos + 1 is 0, and reading begins at the start.
int lastNumberIn(const std::string& text) {  // "A/1 (P/7)"
    constexpr const char* digits = "0123456789";
    const size_t last = text.find_last_of(digits);
    if (last == text.npos) return 0;
    return std::atoi(text.c_str() + text.find_last_not_of(digits, last) + 1);
}

// Notes the first thing that is wrong in why, but does not stop there: its methods return zeros or
// unfinished records and go on, and Structure drops all parts at the end if why is filled. So why
// has to be empty beforehand.
class Reader_c {
public:
    explicit Reader_c(std::string& why) : why(why) {}

    std::optional<std::vector<qzXMLPart_c>> Structure(const XMLElement* structure) {
        if (!structure) {
            why = "it has no \"Structure\"";
            return std::nullopt;
        }
        const std::string unit = XmlGetAttributeString(structure, "LinearUnit", "");
        factor = qzXMLUnits_c(unit).Factor();
        isUnitKnown = unit.empty() || unit == qzXMLUnits_c(unit).Name();
        std::vector<qzXMLPart_c> parts;
        // Only direct children of Structure are taken; a part with neither Beam nor ContourPlate
        // is passed over without a word.
        for (const XMLElement* part = structure->FirstChildElement("Part"); part; part = part->NextSiblingElement("Part")) {
            if (const XMLElement* beam = part->FirstChildElement("Beam")) parts.push_back(Beam(*part, *beam));
            if (const XMLElement* plate = part->FirstChildElement("ContourPlate")) parts.push_back(Plate(*part, *plate));
        }
        if (!why.empty()) return std::nullopt;
        return parts;
    }
    bool IsUnitKnown() const { return isUnitKnown; }

private:
    void Refuse(const XMLElement& element, const std::string& what) {
        if (why.empty()) why = "line " + std::to_string(element.GetLineNum()) + ": " + what;
    }

    // A missing element or attribute is 0 and no error, so a caller that needs one must look for
    // it itself, as Location does for the origin. A text that is no number, or one of 1e11 or more
    // either way, refuses the file.
    double Number(const XMLElement* element, const char* name) {
        const char* const text = element ? element->Attribute(name) : nullptr;
        if (!text) return 0;
        constexpr double most = 1e11;
        const std::optional<double> value = tools::ReadNumber(text);
        if (value && std::abs(*value) < most) return *value;
        Refuse(*element, std::string(name) + " is \"" + std::string(text).substr(0, 40) + "\"");
        return 0;
    }
    double Length(const XMLElement* element, const char* name) { return Number(element, name) * factor; }

    Vector_c Vector(const XMLElement* parent) {
        const XMLElement* const v = parent ? parent->FirstChildElement("Vector3D") : nullptr;
        return {Number(v, "X"), Number(v, "Y"), Number(v, "Z")};
    }

    static std::string Text(const XMLElement& parent, const char* name) {
        const XMLElement* const element = parent.FirstChildElement(name);
        const std::string text = element ? XmlGetText(element) : "";
        const size_t first = text.find_first_not_of(" \t\r\n");
        return first == text.npos ? "" : text.substr(first, text.find_last_not_of(" \t\r\n") - first + 1);
    }

    // Gives the position of the word in the list, so BACK in depthWords is 2. An unknown word is 0
    // like a missing one and does not refuse the file.
    static int Code(const XMLElement& element, const char* name, std::span<const char* const> words) {
        const std::string word = XmlGetAttributeString(&element, name, "");
        const auto found = word.empty() ? words.end() : std::ranges::find(words, word);
        return found == words.end() ? 0 : int(found - words.begin());
    }

    qzXMLLocation_c Location(const XMLElement& parent) {
        const XMLElement* const location = parent.FirstChildElement("Location");
        if (!location) {
            Refuse(parent, std::string(parent.Name()) + " has no location");
            return qzXMLLocation_c();
        }
        // The second axis need not be at right angles to the first, as its share along x is taken
        // off: with x (1, 0, 0) and y (0.3, 1, 0) the rest is (0, 1, 0).
        const Vector_c x = geometry::Normalised(Vector(location->FirstChildElement("XAxis"))),
                       y = Vector(location->FirstChildElement("YAxis")), across = y - x * geometry::Dot(x, y);
        // Nearly parallel axes are refused: y (1, 0.005, 0) leaves only 0.005 across x, below
        // 0.01.
        if (geometry::Length(x) < 0.5 || geometry::Length(across) < 0.01) Refuse(*location, "its axes are no plane");
        const XMLElement* const origin = location->FirstChildElement("Origin");
        // Without this check a missing origin would be read as zeros and the part would land at 0,
        // 0, 0.
        if (!origin || !origin->FirstChildElement("Vector3D")) Refuse(*location, "it has no origin");
        return {Vector(origin) * factor, x, geometry::Normalised(across)};
    }

    qzXMLPart_c Part(const XMLElement& element) {
        qzXMLPart_c part;
        part.guid = XmlGetAttributeString(&element, "Id", "");
        part.prefix = XmlGetAttributeString(&element, "PartNumberPrefix", "");
        // A missing attribute means 1. The clamp comes before the cast, since Number lets values
        // through that do not fit an int: 5e9 becomes 1e9, and -3 becomes 0.
        part.start = int(std::clamp(element.Attribute("PartNumberSerie") ? Number(&element, "PartNumberSerie") : 1, 0.0, 1e9));
        part.number = lastNumberIn(XmlGetAttributeString(&element, "PartNumber", ""));
        part.name = Text(element, "Name");
        part.material = Text(element, "Material");
        part.location = Location(element);
        Planes(element, "CutPlane", part);
        part.hasLost = element.FirstChildElement("BooleanPart") != nullptr;
        return part;
    }

    bool HasNoAxes(const XMLElement& location) {  // how some programs write a cut that they could not read
        const auto isZero = [&](const char* axis) { return Vector(location.FirstChildElement(axis)) == Vector_c(); };
        return isZero("XAxis") && isZero("YAxis");
    }

    // A plane whose Location has no axes is left out with a warning, while one with no Location at
    // all refuses the whole file. The first letter of the name tells fittings from cuts.
    void Planes(const XMLElement& parent, const char* name, qzXMLPart_c& part) {
        for (const XMLElement* plane = parent.FirstChildElement(name); plane; plane = plane->NextSiblingElement(name))
            if (const XMLElement* location = plane->FirstChildElement("Location"); location && HasNoAxes(*location))
                logPrintf(2, "Warning: line %d: a cut without a plane is left out\n", plane->GetLineNum());
            else
                part.planes.push_back({XmlGetAttributeString(plane, "Id", ""), *name == 'F', Location(*plane)});
    }

    void Vertices(const XMLElement* parent, qzXMLPart_c& part) {
        const XMLElement* vertex = parent ? parent->FirstChildElement("Vertex") : nullptr;
        for (; vertex; vertex = vertex->NextSiblingElement("Vertex"))
            if (vertex->FirstChildElement("Vector3D"))
                part.vertices.push_back({Vector(vertex) * factor, Code(*vertex, "ChamferType", chamfers), Length(vertex, "ChamferDim1"),
                                         Length(vertex, "ChamferDim2")});
    }

    qzXMLPart_c Beam(const XMLElement& element, const XMLElement& beam) {
        qzXMLPart_c part = Part(element);
        part.profile = Text(beam, "SectionName");
        part.length = Length(&beam, "Length");
        part.plane = Code(beam, "SectionYReference", planeWords);
        part.depth = Code(beam, "SectionZReference", depthWords);
        part.offsetY = Length(&beam, "SectionYOffset");
        part.offsetZ = -Length(&beam, "SectionZOffset");
        if (const XMLElement* polybeam = beam.FirstChildElement("PolyBeam")) {
            part.kind = qzXMLPart_c::PolyBeam;
            Vertices(polybeam->FirstChildElement("Polyline"), part);
        }
        if (const XMLElement* curve = beam.FirstChildElement("CurvedBeam")) {
            // Comes after the check for PolyBeam, so this kind wins where a beam has both.
            part.kind = qzXMLPart_c::CurvedBeam;
            part.radius = Number(curve, "Radius");  // never in other units
            // A plane that is missing or misspelt counts as XY.
            part.bendsInXY = std::string_view(XmlGetAttributeString(curve, "Plane", "XY")) != "XZ";
        }
        Planes(beam, "FittingPlane", part);
        return part;
    }

    qzXMLPart_c Plate(const XMLElement& element, const XMLElement& plate) {
        qzXMLPart_c part = Part(element);
        part.kind = qzXMLPart_c::ContourPlate;
        part.thickness = Length(&plate, "Thickness");
        part.depth = Code(plate, "PlateZReference", depthWords);
        part.offsetZ = Length(&plate, "PlateZOffset");
        Vertices(plate.FirstChildElement("Polygon"), part);
        return part;
    }

    std::string& why;
    double factor = 1;
    bool isUnitKnown = true;
};

}  // namespace

// isUnitKnown is set only once the text is parsed; where that fails it keeps the value the caller
// gave it.
std::optional<std::vector<qzXMLPart_c>> qzReadXMLParts(const std::string& text, std::string& why, bool& isUnitKnown) {
    tinyxml2::XMLDocument document;
    why.clear();
    if (document.Parse(text.data(), text.size()) != tinyxml2::XML_SUCCESS) {
        why = "line " + std::to_string(document.ErrorLineNum()) + " is no XML, or the file is cut off there";
        return std::nullopt;
    }
    const XMLElement* const root = document.RootElement();
    Reader_c reader(why);
    std::optional<std::vector<qzXMLPart_c>> parts = reader.Structure(root ? root->FirstChildElement("Structure") : nullptr);
    isUnitKnown = reader.IsUnitKnown();
    return parts;
}
