/*
 * Short helpers that add a committed beam, count parts, and read the main frame's title and the
 * last model's folder.
 */
#include "support/model_support.h"

#include "corpa/records/crud.h"
#include "fenestra/frames.h"
#include "fenestra/services.h"

// Each beam runs 6000 along x at the given y, so different values of y keep beams apart.
int addBeam(double y) {
    db_part_s beam;
    beam.profile = "HEA300";
    beam.material = "S235JR";
    const int id = models().CreateBeam(beam, {0, y, 0}, {6000, y, 0});
    models().CommitChanges();
    return id;
}

int beams() { return static_cast<int>(productmodel::Structural().ObjectIds(DB_PART).size()); }

std::string frameTitle() {
    const char* title = daf_getframetitle("main_frame");
    // A null title becomes "", since a std::string can't be made from null.
    return title ? title : "";
}

std::string lastModel() {
    const char* folder = nullptr;
    das_getregistryvalue("Options", "LastModel", 4, &folder, nullptr);
    return folder ? folder : "";
}
