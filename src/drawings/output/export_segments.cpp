/*
 * Answers the writer's questions about each piece of a drawing through plain callback functions,
 * which share one static state. expSegments_c fills that state and registers the callbacks, and
 * its destructor clears the state, so one file can be exported at a time. The first question about
 * a piece finds its object, the layer by the rules and perhaps a replacement by the mapping, and
 * leaves the result in "current". The later questions about weight and layer just read it, so the
 * order in which the writer asks matters. Layers and line types are defined in the file when they
 * are first used.
 */
#include "drawings/output/export_segments.h"

#include <set>
#include <tuple>

#include "base/options/opt_options.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/misc.h"
#include "lineara/lineara.h"
#include "pixela/raster.h"
#include "plana/drawings.h"
#include "view/selection/filters/filter_classes.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

struct Object_s {
    int type = LMG_OTHER;
    int model = 0;  // the object of the model that it shows or marks
};

// Gives the type that rules are compared with. The sign of the class does not matter. Types
// without an object of the model leave it at 0.
Object_s objectOf(int segmentClass, int id) {
    switch (std::abs(segmentClass)) {
        case GR_O_TEXT:
            switch (plana().GetTextKind(id)) {
                case GR_T_LEVEL_MARK: return {LMG_LEVEL_TEXT};
                case GR_T_REVISION_MARK: return {LMG_REVISION_TEXT};
                case GR_T_SYMBOL: return {LMG_SYMBOL_TEXT};
                default: return {LMG_TEXT};
            }
        case GR_O_DIMENSION: return {LMG_DIMENSION};
        case GR_O_DRAWING_PART: {
            const int model = plana().GetModelObject(id);
            switch (plana().GetModelObjectKind(id)) {
                case GR_K_PART:
                case GR_K_SURFACING: return {LMG_PART, model};
                case GR_K_BOLT: return {LMG_BOLT, model};
                case GR_K_REBAR: return {LMG_REBAR, model};
                case GR_K_REFERENCE: return {LMG_REFERENCE_MODEL, model};
                default: return {LMG_MODEL_OBJECT, model};
            }
        }
        case GR_O_MARK: {
            const int kind = plana().GetMarkKind(id);
            // Kinds 0 to 4 become types 13 to 17, so kind 2 gives 15. Other kinds are plain marks.
            return {kind >= 0 && kind <= 4 ? LMG_PART_MARK + kind : int(LMG_MARK), plana().GetModelObject(id)};
        }
        case GR_O_LEADERLINE: {
            const int owner = plana().GetOwner(id);
            // A leader line goes to the layer of what it belongs to. The comparison with its own
            // identifier keeps it from asking for itself without end.
            return owner && owner != id ? objectOf(plana().GetObjectType(owner), owner) : Object_s{};
        }
        case GR_O_SHEET: return {LMG_SHEET};
        case GR_O_SECTION_MARK: return {LMG_CUT};
        case GR_O_WELD: return {LMG_WELD};
        case GR_O_GRAPHIC_OBJECT: return {LMG_GRAPHIC};
        case GR_O_FOREIGN_OBJECT: return {LMG_LINKED};
        case GR_O_GRID_LINE: return {LMG_GRID};
        case GR_O_DETAIL_MARK: return {LMG_DETAIL_SYMBOL};
        default: return {};
    }
}

// Counts characters, not bytes: the inner loop steps over UTF-8 continuation bytes, so none is cut
// in two. Forty letters of two bytes each are cut to 32 letters, 64 bytes.
std::string shortened(const std::string& name) {  // names in CAD files
    size_t bytes = 0;
    for (int letters = 0; bytes < name.size() && letters < 32; ++letters) do
            ++bytes;
        while (bytes < name.size() && (name[bytes] & 0xC0) == 0x80);
    return name.substr(0, bytes);
}

struct File_s {
    dwgoutput_s* output;
    // References, like the settings below: the caller's objects must outlive expSegments_c.
    expLayerRules_c& rules;
    const expSegmentSettings_s& settings;
    std::set<std::string> layers, lineTypes;                                 // defined in it
    std::map<std::tuple<int, int, int>, expSegmentAttributes_t> attributes;  // by class, identifier and line type
    expSegmentAttributes_t current;                                          // of the piece that is being written
};
// Empty while no file is being exported. The callbacks use it without a check.
std::optional<File_s> file;

// Takes the full shown name and returns the one in the file. Unknown names go to "0", the layer
// that CAD files have by default. The set makes sure that a name is defined once.
std::string defineLayer(const std::string& name) {
    const lmgLayer_t* layer = file->rules.FindByName(name);
    if (!layer) return "0";
    const std::string inFile = shortened(name);
    if (file->layers.insert(inFile).second) dwgdirect_definelayer(file->output, inFile.c_str(), layer->Colour, 0, "Continuous");
    return inFile;
}

const drLineType_s* findLineType(const std::string& name) {
    for (const drLineType_s& type : expLineTypeCollection_c::GetInstance()->Records())
        if (type.name == name) return &type;
    return nullptr;
}

// These names are passed on without a definition in the file.
bool isBuiltIn(const std::string& lineType) { return lineType.empty() || lineType.starts_with("GRAFOLINE0"); }

std::string defineLineType(const std::string& name) {
    if (isBuiltIn(name)) return name;
    const drLineType_s* type = findLineType(name);
    if (!type) return "Continuous";
    const std::string inFile = shortened(name);
    if (file->lineTypes.insert(inFile).second)
        dwgdirect_definelinetype(file->output, inFile.c_str(), type->description.c_str(), type->length,
                                 static_cast<int>(type->elements.size()), type->elements.data());
    return inFile;
}

std::string nameOfLineType(int type) {
    // 0 gives an empty name, 1 gives GRAFOLINE00 and 7 gives GRAFOLINE06. Higher numbers are own
    // types from the collection.
    if (type >= 0 && type <= 7) return type ? "GRAFOLINE0" + std::to_string(type - 1) : "";
    const drLineType_s* known = expLineTypeCollection_c::GetInstance()->Find(type);
    return known ? known->name : "";
}

// A replacement counts only if both its layer and its line type are known; otherwise the piece
// keeps its own attributes. The check is made here because defineLayer and defineLineType would
// quietly fall back to "0" and "Continuous".
std::optional<expSegmentAttributes_t> mapped(const std::string& layer, const std::string& lineType) {
    auto target = file->settings.mapping ? file->settings.mapping->Map(layer, lineType) : std::nullopt;
    if (target && !file->rules.FindByName(target->layer)) {
        logPrintf(1, "Export: Layer %s not found in layer definition.\n", target->layer.c_str());
        return {};
    }
    if (target && !isBuiltIn(target->lineType) && !findLineType(target->lineType)) {
        logPrintf(1, "Export: Line type %s not found in line type definition.\n", target->lineType.c_str());
        return {};
    }
    return target;
}

// Works out the attributes once for each class, identifier and line type, so rules and filters are
// not run again for the next piece of the same object. A line type of -1 means that the piece has
// none, and then the mapping is not asked.
const expSegmentAttributes_t& attributesOf(dxksegment_s* segment, int lineType) {
    const int segmentClass = segment ? dxs_getsegmentclass(segment) : 0, id = segment ? dxs_getsegmentpickid(segment) : 0;
    const auto [entry, isNew] = file->attributes.try_emplace({segmentClass, id, lineType});
    if (isNew) {
        const Object_s object = objectOf(segmentClass, id);
        const lmgLayer_t* layer = file->rules.Find(object.type, object.model);
        expSegmentAttributes_t own{layer ? lmgLayerNameShown(*layer) : "", lineType < 0 ? "" : nameOfLineType(lineType)};
        if (lineType >= 0)
            if (const auto target = mapped(own.layer, own.lineType)) own = *target;
        // Only now, as the mapping compares full names while these calls return the shortened
        // ones.
        own.layer = defineLayer(own.layer);
        own.lineType = defineLineType(own.lineType);
        entry->second = own;
    }
    return entry->second;
}

// --- What the writer asks, in this order: the line type of lines, colour, weight, layer

bool hasLineType(int primitive) { return primitive < 4; }

const char* lineTypeCallback(dwgoutput_s*, dxksegment_s* segment, int, int lineType) {
    // Kept as a copy in the shared state. The pointer returned below holds until the next piece
    // replaces it.
    file->current = attributesOf(segment, lineType);
    return file->current.lineType.c_str();
}

const char* softLineTypeCallback(dwgoutput_s*, dxksegment_s* segment, int, int lineType, double, int, double) {
    file->current = attributesOf(segment, lineType);
    // When dashes are split, each one is drawn as a continuous piece, but layer, colour and weight
    // still come from the attributes found above.
    return file->settings.areDashesSplit ? "GRAFOLINE00" : file->current.lineType.c_str();
}

int colourCallback(dwgoutput_s*, dxksegment_s* segment, int primitive, int colour) {
    // The writer asks no line type for these, so "current" would still be that of the piece
    // before.
    if (!hasLineType(primitive)) file->current = attributesOf(segment, -1);
    // A colour from the mapping goes first, then that of the layer, and last the piece's own.
    if (file->current.colour != expSegmentAttributes_t::colourNotSet) return file->current.colour;
    return file->settings.areColoursByLayer ? -1 : expColourOf(colour);
}

int lineWeightCallback(dwgoutput_s*, dxksegment_s*, int, int, int weight) {
    return file->current.weight == expSegmentAttributes_t::weightNotSet ? weight : file->current.weight;
}

const char* layerNameCallback(dxksegment_s*, int) { return file->current.layer.c_str(); }

const char* rasterImageCallback(dwgoutput_s* output, const char* name, double, double) {
    if (!name || !*name) return name;
    const std::string path = tools::LocateFile(optOptions_c::Get().GetString("GRK_SYMBOLPATH"), name);
    // This size stays when the picture is not found or cannot be opened; it is defined in the file
    // all the same.
    int width = 1, height = 1;
    if (ras_image_s* image = path.empty() ? nullptr : ras_open(path.c_str(), 0)) {
        width = ras_getwidth(image);
        height = ras_getheight(image);
        ras_destroy(image);
    }
    const std::string inFile = tools::GetFileName(name);  // beside the file, whatever folder it came from
    if (dwgdirect_definerasterimage(output, name, inFile.c_str(), width, height) != 0) return nullptr;
    const std::string copy = tool_create_full_filename(file->settings.folder, inFile);
    // A failed copy is only logged: the export goes on and the file still refers to the picture.
    if (!path.empty() && !tool_copy_file_with_compression(path, copy, false))
        logPrintf(2, "Error: the picture %s cannot be copied to %s\n", path.c_str(), copy.c_str());
    return name;
}

}  // namespace

int expColourOf(int colour) {
    if (colour == 120) {
        const int hatch = optOptions_c::Get().GetInt("QZ_HATCH_SPECIAL_COLOR_ACI");
        return hatch >= 0 && hatch <= 255 ? hatch : 120;
    }
    static constexpr int ofDrawings[] = {0, 7, 7, 7, 1, 3, 5, 4, 2, 6, 1, 3, 5, 4, 2, 6};  // 150 to 165
    // 154 and 160 both become 1, and 121 becomes 254. Numbers outside these ranges stay as they
    // are.
    return colour == 121 ? 254 : colour >= 150 && colour <= 165 ? ofDrawings[colour - 150] : colour;
}

// --- Layers

expLayerRules_c::expLayerRules_c(const lmgLayerSet_s& set) : rules(lmgInOrderOfUse(set.rules)) {
    for (const lmgLayer_t& layer : set.layers) layers[layer.LayerId] = layer;
    // In the order of use. A rule whose layer is not in the set is left out.
    for (const lmgLayerRule_t& rule : rules)
        if (layers.contains(rule.LayerId)) layersOfRules.push_back(layers[rule.LayerId]);
}
// Here and not in the header, where selSelectFilter_c is incomplete and unique_ptr could not
// delete it.
expLayerRules_c::~expLayerRules_c() = default;

const lmgLayer_t* expLayerRules_c::Find(int objectType, int modelObject) {
    // The first rule that fits decides. If its layer is missing the answer is null, and later
    // rules are not tried.
    for (const lmgLayerRule_t& rule : rules)
        if (rule.ObjectType == objectType && (rule.Filter.empty() || Accepts(rule.Filter, modelObject))) {
            const auto layer = layers.find(rule.LayerId);
            return layer == layers.end() ? nullptr : &layer->second;
        }
    return nullptr;
}

const lmgLayer_t* expLayerRules_c::FindByName(const std::string& name) const {
    for (const auto& [id, layer] : layers)
        if (lmgLayerNameShown(layer) == name) return &layer;
    return nullptr;
}

bool expLayerRules_c::Accepts(const std::string& name, int modelObject) {
    // A filter is loaded at its first use. One that fails to load leaves a null entry, so it is
    // not tried again and its rule accepts nothing.
    const auto [entry, isNew] = filters.try_emplace(name);
    if (isNew) {
        auto filter = std::make_unique<selSelectFilter_c>();
        if (filter->LoadByName(name)) entry->second = std::move(filter);
    }
    return entry->second && entry->second->PassesFilter(modelObject, optOptions_c::Get().GetBool("QZ_FILTER_UNUSED_TYPES_PASS_FILTER"));
}

// --- One file

expSegments_c::expSegments_c(dwgoutput_s* output, expLayerRules_c& rules, const expSegmentSettings_s& settings) {
    // Before the callbacks and defineLayer, which need it.
    file.emplace(output, rules, settings);
    dwgdirect_setlayernamecallback(output, layerNameCallback);
    dwgdirect_setlinetypecallback(output, lineTypeCallback);
    dwgdirect_setsoftlinetypecallback(output, softLineTypeCallback);
    dwgdirect_setrasterimageidcb(output, rasterImageCallback);
    dwgdirect_setlineweightcallback(output, lineWeightCallback);
    dwgdirect_setcolorcallback(output, colourCallback);
    // Otherwise a layer gets into the file with the first piece that lies on it.
    if (settings.withEmptyLayers)
        for (const lmgLayer_t& layer : rules.LayersOfRules()) defineLayer(lmgLayerNameShown(layer));
}
// The callbacks remain registered, so the writer must have finished drawing by now.
expSegments_c::~expSegments_c() { file.reset(); }
