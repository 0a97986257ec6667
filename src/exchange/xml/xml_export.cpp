/*
 * Exports parts and surfacing as XML in two ways over the same writer. qz_xml_export takes the
 * selection, streams it part by part into the plain form and warns of what is left out or
 * simplified. qz_xml_export_model builds the whole extended form in memory through Publisher_c,
 * with extents, colours, tooltips, cuts and profiles, and saves it only at the end. Both first put
 * the objects in order, largest box first, and reuse the Id that the model keeps for the file
 * name.
 */
#include <algorithm>
#include <cstdio>
#include <unordered_set>

#include "base/model_library.h"
#include "components/commands/coordinate_systems.h"
#include "components/commands/object_queries.h"
#include "corpa/model/unsaved_changes.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "exchange/api/bodies.h"
#include "exchange/api/outcome.h"
#include "exchange/api/parameters.h"
#include "exchange/api/points.h"
#include "exchange/exchange_formats.h"
#include "exchange/xml/xml_document.h"
#include "exchange/xml/xml_transfer.h"
#include "fundora/cancel.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/misc.h"
#include "fundora/text.h"
#include "model/operations/selected_objects.h"
#include "reports/content/report_run.h"
#include "reports/content/template_files.h"
#include "view/drawers/object_colours.h"
#include "voluma/frame.h"

namespace {

bool isWritten(int id) {
    const int type = models().dbGetObjectType(id);
    return type == DB_PART || type == DB_SURFACING;
}

std::vector<int> selectedObjects() {
    std::vector<int> found = mopGetSelectedContent();
    std::erase_if(found, [](int id) { return !isWritten(id); });
    return found;
}

std::vector<int> allObjects() {
    std::vector<int> found = productmodel::Structural().ObjectIds(DB_PART);
    std::ranges::copy(productmodel::Structural().ObjectIds(DB_SURFACING), std::back_inserter(found));
    return found;
}

struct Object_s {
    int id;
    double volume;  // of its box
    geometry::Extrema_c box;
};

// The values go to GetExtrema as they are, 0 and 1, so their order counts.
enum Boxes_e { Exact, Rough };  // rough ones need no solids

// Doubles are dropped. The ids are sorted first and the later sort is stable, so objects of equal
// volume stay in the order of their ids, however they were selected.
std::vector<Object_s> inOrder(std::vector<int> ids, Boxes_e boxes) {  // large ones first
    std::ranges::sort(ids);
    ids.erase(std::ranges::unique(ids).begin(), ids.end());
    std::vector<Object_s> objects;
    for (const int id : ids) {
        Object_s object{id, 0, {}};
        // Where no box is found the volume stays 0, and the object goes towards the end instead of
        // getting lost.
        if (models().GetExtrema(id, boxes, object.box)) {
            const Vector_c size = object.box.max - object.box.min;
            // A box of 2000 x 500 x 10 gives 2 * 0.5 * 0.01 = 0.01.
            object.volume = size.x / 1000 * size.y / 1000 * size.z / 1000;
        }
        objects.push_back(object);
    }
    std::ranges::stable_sort(objects, std::greater(), &Object_s::volume);
    return objects;
}

std::string structureGuid(const std::string& file) {  // a file keeps its own when it is written again
    // Upper case lets a.xml and A.XML share one stamp.
    const std::string key = "XML_GUID_" + tools::AsciiUpper(file);
    std::string guid = models().GetStamp(key);
    if (!guid.empty()) return guid;
    const model::NoUnsavedChangesScope_c isNoWork;
    models().SetStamp(key, guid = mainGUIDCreator::CreateGuid());
    return guid;
}

// The part's own number stands last, in brackets, where lastNumberIn picks it up on reading. The
// buffers start as zeros, so one that is not filled counts as an empty text.
std::string numberOf(int part) {
    std::array<char, 256> own{}, assembly{};
    ucmd_get_object_position_number(part, 2, 0, own);
    ucmd_get_object_position_number(part, 1, 0, assembly);
    return std::string(assembly.data()) + " (" + own.data() + ")";
}

bool tellParts(size_t selected, const std::vector<int>& leftOut) {  // was all of it written?
    // Counts objects, not Part elements, as one object may give several of these.
    logPrintf(1, "Exported %zu parts. \n", selected - leftOut.size());
    qzWarnOf("parts that are not exported", leftOut);
    return leftOut.empty();
}

int writeParts(const std::vector<Object_s>& objects, const Vector_c& origin, const std::string& file, qzXMLWriter_c& writer) {
    std::vector<int> leftOut, flattened, closed;
    const bool isSaved = writer.SaveWithParts(file, [&](const auto& finish) {
        for (const Object_s& object : objects) {
            std::vector<qzXMLPart_c> parts = qzReadPartForXML(object.id, false);
            for (qzXMLPart_c& part : parts) {
                part.location.origin += origin;
                // The callback writes the element and deletes it, so nothing may keep a pointer to
                // it. All pieces of an object carry the same number.
                finish(*writer.Part(writer.Structure(), part, {numberOf(object.id)}));
            }
            if (parts.empty()) {
                leftOut.push_back(object.id);
            } else if (parts[0].kind == qzXMLPart_c::ContourPlate) {
                if (parts[0].hasLost) flattened.push_back(object.id);
                // Boolean parts are written only in the extended form, so here the openings are
                // missing from the file. A plate can stand in both lists.
                if (!models().GetChildren(object.id, DB_ANTIMATERIAL).empty()) closed.push_back(object.id);
            }
        }
    });
    // The reports come before the check of the file, so they are given even when it could not be
    // written.
    const bool isWhole = tellParts(objects.size(), leftOut);
    qzWarnOf("plates with corners at different heights that are exported flat", flattened);
    qzWarnOf("plates that are exported without their openings", closed);
    if (!isSaved) return qzFailToWrite(file);
    return qzOutcomeOf(isWhole, !flattened.empty() || !closed.empty());
}

// --- What only viewers get

class Publisher_c {
public:
    Publisher_c(qzXMLWriter_c& writer, std::string tooltipTemplate) : writer(writer), tooltipTemplate(std::move(tooltipTemplate)) {}

    bool Write(const std::vector<Object_s>& objects) {  // false: some of them can't be told
        // Made first so that it stands before the parts, and filled after the loop, when the
        // extents are known.
        tinyxml2::XMLElement* const extrema = writer.Structure().InsertNewChildElement("Extrema");
        constexpr double most = 3.4028234663852886e+38;  // of nothing
        // The start values are the wrong way round, so that the first box replaces them; with no
        // objects they are written as they are.
        Vector_c min{most, most, most}, max{-most, -most, -most};
        std::vector<int> leftOut;
        for (size_t done = 0; const auto& [id, volume, box] : objects) {
            // For the third of four objects this is 100 * 2 / 4 = 50.
            cncl_set_progress_pos(1, static_cast<int>(100 * done++ / objects.size()));
            // The extents are still empty at this point, but the caller saves nothing after a
            // cancel.
            if (cncl_cancel_pressed()) return false;
            // Cuts and additions hang on the first piece only, where an object has several.
            if (tinyxml2::XMLElement* part = Part(id, writer.Structure()))
                BooleanParts(id, *part);
            else
                leftOut.push_back(id);
            min = {std::min(min.x, box.min.x), std::min(min.y, box.min.y), std::min(min.z, box.min.z)};
            max = {std::max(max.x, box.max.x), std::max(max.y, box.max.y), std::max(max.z, box.max.z)};
        }
        writer.Vector(*extrema, "MinPoint", min);
        writer.Vector(*extrema, "MaxPoint", max);
        return tellParts(objects.size(), leftOut);
    }

private:
    tinyxml2::XMLElement* Part(int id, tinyxml2::XMLElement& parent) {  // the first, where it is several
        const std::vector<qzXMLPart_c> parts = qzReadPartForXML(id, true);
        if (parts.empty()) return nullptr;
        const int type = models().dbGetObjectType(id);
        qzXMLPartTexts_s texts;
        // Cuts carry neither number nor colour. Added material has the attributes, but its number
        // is empty unless a tooltip fills it.
        texts.isNumbered = type != DB_ANTIMATERIAL;
        if (texts.isNumbered) texts.colour = Colour(id, type);
        if (isWritten(id)) texts.number = numberOf(id);
        if (const std::optional<std::string> tooltip = Tooltip(id)) {
            texts.number = *tooltip;
            texts.isTooltip = true;
        }
        tinyxml2::XMLElement* first = nullptr;
        for (const qzXMLPart_c& part : parts) {
            if (part.kind != qzXMLPart_c::ContourPlate) Profile(part.profile);
            tinyxml2::XMLElement* const element = writer.Part(parent, part, texts);
            if (!first) first = element;
        }
        return first;
    }

    static int Colour(int id, int type) {
        db_part_s part;
        db_surface_s surface;
        const bool isSurface = type == DB_SURFACING;
        if (isSurface ? !models().ReadObjectRecord(id, type, surface) : !models().ReadObjectRecord(id, type, part)) return 0;
        const int colour = isSurface ? drGetPartRecordColour(surface) : drGetPartRecordColour(part);
        // So 58 becomes 8 and 60 becomes 10, while 57 stays 57.
        return colour >= 58 ? colour - 50 : colour;
    }

    std::optional<std::string> Tooltip(int id) const {
        if (tooltipTemplate.empty() || !TemplateFileExists(tooltipTemplate, tplReportTemplate)) return std::nullopt;
        const std::vector<int> objects{id};
        const std::string file = db_get_project_directory_name() + "/TempTooltip.ruz";
        const bool hasRun = qzRunReportTemplate(tooltipTemplate, file, false, &objects);
        std::optional<std::string> text = hasRun ? tools::LoadFile(file) : std::nullopt;
        // Each object uses the same file name, so the file goes as soon as it is loaded, and also
        // after a run that failed.
        tool_remove_file(file);
        if (text) {
            std::erase(*text, '\r');
            // In a text of line breaks alone, npos + 1 is 0 and everything is erased. Breaks
            // between lines stay, and Save writes them as character references.
            text->erase(text->find_last_not_of('\n') + 1);
        }
        return text;
    }

    // Goes one level deep: Part does not call this again, so the cuts of a cut are not written.
    void BooleanParts(int owner, tinyxml2::XMLElement& element) {
        for (const auto& [type, operation] : {std::pair(DB_ANTIMATERIAL, "SUBTRACT"), {DB_ADDMATERIAL, "ADD"}})
            for (const int id : models().GetChildren(owner, type)) {
                tinyxml2::XMLElement* const part = element.InsertNewChildElement("BooleanPart");
                part->SetAttribute("BooleanOperation", operation);
                // The element has to be there before Part can fill it, and is taken out again if
                // nothing came.
                if (!Part(id, *part)) element.DeleteChild(part);
            }
    }

    void Profile(const std::string& name) {
        // A section is written once, however many parts use it.
        if (!profiles.insert(name).second) return;
        tinyxml2::XMLElement* const profile = writer.Profiles().InsertNewChildElement("Profile");
        profile->InsertNewChildElement("Name")->SetText(name.c_str());
        tinyxml2::XMLElement* const shape = profile->InsertNewChildElement("CustomProfile");
        solids::Body_s body;
        if (!solids::SetSection(body, name)) {  // a square stands for it
            constexpr double half = 10;
            // The square measures 20 by 20 around the middle.
            body.start.loops = {{{-half, -half}, {half, -half}, {half, half}, {-half, half}}};
        }
        const auto section = [&](double place, const solids::Outline_s& outline) {  // 0 at the start, 1 at the end
            // An outline without loops gets no CrossSection, so a body may have one at its start
            // only.
            if (outline.loops.empty()) return;
            tinyxml2::XMLElement* const element = shape->InsertNewChildElement("CrossSection");
            element->SetAttribute("XPos", tools::FormatText("%.3f", place).c_str());
            for (const auto& loop : outline.loops) {
                tinyxml2::XMLElement* const polygon = element->InsertNewChildElement("Polygon");
                for (const solids::OutlinePoint_s& p : loop) {
                    writer.Vertex(*polygon, {{p.y, p.z, 0}, p.chamfer, p.chamferX, p.chamferY});
                    // Vertex returns nothing, but the element it has just added is the last one of
                    // the polygon.
                    if (p.curve) polygon->LastChildElement()->SetAttribute("PointType", "CURVED");
                }
            }
        };
        section(0, body.start);
        for (const auto& [place, outline] : body.between) section(place, outline);
        section(1, body.end);
    }

    qzXMLWriter_c& writer;
    const std::string tooltipTemplate;
    std::unordered_set<std::string> profiles;
};

}  // namespace

int qz_xml_export(int macro) {
    const std::string file = qzTextParameter("file", macro);
    if (file.empty()) return qzFail(qzNoFileName);
    const std::vector<Object_s> objects = inOrder(qzWithAttached(selectedObjects()), Rough);
    if (objects.empty()) return qzFailWithoutSelection();  // an earlier file stays

    const Vector_c origin = qzOriginParameter(macro);
    // structureGuid may put a stamp into the model, so it is called only after the checks for a
    // file name and a selection.
    qzXMLWriter_c writer(false, qzXMLUnits_c(qzIntParameter("xml_units", macro, 0)), structureGuid(file),
                         qzTextParameter("xml_structure_name", macro));
    return writeParts(objects, origin, file, writer);
}

int qz_xml_export_model(const std::string& file, const std::string& structure, const std::string& tooltipTemplate, bool onlySelected) {
    // The returned value is set again below before the first return, so that a cancelled run puts
    // it back, too.
    const int imaginary = ucmd_set_imaginary_switch(0);
    qzXMLWriter_c writer(true, qzXMLUnits_c(), structureGuid(file), structure);
    // Attached objects are not added to the selection here, unlike in the plain export.
    const bool isWhole = Publisher_c(writer, tooltipTemplate).Write(inOrder(onlySelected ? selectedObjects() : allObjects(), Exact));
    ucmd_set_imaginary_switch(imaginary);
    // Write returns false after a cancel as well, so this has to come before the report of missing
    // parts.
    if (cncl_cancel_pressed()) return 0;  // an earlier file stays
    const bool isSaved = writer.Save(file, true);
    // Missing parts are reported, yet the result is still 1: it tells only whether the file was
    // saved.
    if (isSaved && !isWhole) qzFail(qzPartsMissing);
    return isSaved;
}
