#pragma once

// Exports drawings to DXF and DWG files: the one in the editor, else those selected in the drawing list.

#include <string>
#include <vector>

struct expDrawingSettings_t {
    bool AddRevisionToFilename = false;
    bool UseLineTypeMapping = false;
    bool ObjectPropertiesByLayer = true;
    bool IncludeEmptyLayers = false;  // all layers of the rules
    bool UseGrouping = false;         // repeated symbols become blocks
    bool UseLineClip = false;         // lines end at texts and marks
    bool SoftlineTypeMode = true;     // dashes of own line types become single lines
    bool IsOfList = false;            // those selected in the drawing list, also while another one is open
    bool UsePaperSpace = false;       // views at full size in the model, the sheet as a layout
    int FileType = 0;                 // 1 DWG
    double DrawingScale = 1, LineTypeScale = 1;
    std::string Filename;  // for one drawing, or a folder
    std::string LayerRuleFilename, LineTypeMappingFilename;
};

bool expCheckSettings(const expDrawingSettings_t&, std::vector<std::string>& errors);  // adds keys of messages
bool expExportDrawings(const expDrawingSettings_t&);  // false: there was nothing to export. What failed is told to the user
