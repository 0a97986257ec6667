#pragma once

// Shapes of items, which the model's library of definitions keeps. Dialogs show them by name; the item holds the shape's identifier in
// place of a profile. The two shapes that new items have at first are made when they are first needed.

#include <string>
#include <vector>

#include "corpa/records/sketch.h"

std::string dia_shape_to_profile(const std::string& name);       // empty: there is no such shape
std::string dia_shape_from_profile(const std::string& profile);  // the same

bool diaIsShape(const std::string& name);
std::vector<db_shape_s> diaGetShapes();
bool diaStoreShape(db_shape_s);                // in place of that of the same name; its items look like it from then on
bool diaDeleteShape(const std::string& name);  // false: there is none, or items have it

enum diaShapeImport_e { SHAPE_IMPORTED = 1, SHAPE_FAILED = 2, SHAPE_EXISTS = 5 };
// A shape that was exported keeps its name, and bodies of other files get that of the file. `name` is answered.
struct diaShapeChange_s {  // texts in place of those of the file, where they are not empty
    std::string name, text1, text2;
    geoTransformation_t system{};  // its own one in that of the file
};
diaShapeImport_e diaImportShape(const std::string& path, bool overwrite, std::string& name, const diaShapeChange_s& = {});
bool diaExportShape(const std::string& name, const std::string& path);
