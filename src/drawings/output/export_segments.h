#pragma once

// How the pieces of a drawing appear in an exported file: layer, line type, weight, colour, fonts and pictures. The writer asks for each
// piece while it draws.

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "drawings/output/export_layers.h"
#include "drawings/output/line_type_mapping.h"

struct dwgoutput_s;
struct dxksegment_s;
class selSelectFilter_c;

class expLayerRules_c {  // layers and rules as they were when it was made
public:
    explicit expLayerRules_c(const lmgLayerSet_s&);
    ~expLayerRules_c();
    const lmgLayer_t* Find(int objectType, int modelObject);  // null: no rule takes it
    const lmgLayer_t* FindByName(const std::string& shownName) const;
    const std::vector<lmgLayer_t>& LayersOfRules() const { return layersOfRules; }

private:
    bool Accepts(const std::string& filter, int modelObject);

    std::map<int, lmgLayer_t> layers;
    std::vector<lmgLayer_t> layersOfRules;
    std::vector<lmgLayerRule_t> rules;
    std::map<std::string, std::unique_ptr<selSelectFilter_c>> filters;  // null: there is none of the name
};

struct expSegmentSettings_s {
    bool areColoursByLayer = true, areDashesSplit = true, withEmptyLayers = false;
    const expLineTypeMapper_c* mapping = nullptr;
    std::string folder;  // of the file: pictures are copied to it
};

class expSegments_c {  // answers for one file, as long as it lives
public:
    expSegments_c(dwgoutput_s*, expLayerRules_c&, const expSegmentSettings_s&);
    ~expSegments_c();
    expSegments_c(const expSegments_c&) = delete;
    expSegments_c& operator=(const expSegments_c&) = delete;
};

int expColourOf(int kitColour);  // in CAD files
