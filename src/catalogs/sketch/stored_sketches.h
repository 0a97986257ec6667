#pragma once

// Sketches that are stored as profiles of the open model.

#include <set>
#include <string>
#include <vector>

class coSketch_c;
namespace model {
class PackageReader_i;
}

bool edobSaveSketchToCatalog();  // the edited one, under its name. Asks before it replaces another; false: nothing was stored

// Out of a package, in place of one of the same name. False: it is damaged, or parts would get other sizes by it, unless they may.
bool edobImportSketch(model::PackageReader_i&, int sketch, const std::string& name, bool mayChangeSizes, std::string& error);
// Whether its profiles, "ANG120*10", have the same sizes in this model.
bool edobAreNamesLikeInPackage(model::PackageReader_i&, int sketch, const std::string& name);
// Whether these ones, "ANG120*10" or "ANG", have the same shape.
bool edobAreShapesLikeInPackage(model::PackageReader_i&, int sketch, const std::set<std::string>& profiles);

void edobNoteStoredDimensions(const std::string& profile);  // of the edited sketch, which is as it is stored; "": it isn't
bool edobCheckSketchPolygon(const coSketch_c&);
void edobShowIllegalCrossSectionMessage(const char* message);
bool edobConfirmReplaceCrossSection(const std::string& name);
bool edobDeleteCrossSectionSketch(const std::string& name);  // also when there is none; false: the model refuses
