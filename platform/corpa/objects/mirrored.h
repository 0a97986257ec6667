#pragma once

// Custom components that were mirrored or turned: each run builds their definition as it would lie after that.

#include "corpa/records/component.h"
#include "corpa/store/store.h"

namespace model::objects {

// What has changed sides: members, along the axes of the component's frame; and what settings place on the section of the main part.
enum Mirrored_e { ALONG_X = 1, ALONG_Y = 2, ALONG_Z = 4, SECTION_HEIGHT = 8, SECTION_WIDTH = 16 };
constexpr const char* mirroredAttribute = "__mirrored";
constexpr const char* mirrorImageAttribute = "__mirror_image";  // of a connection that an application works out: it does so in a mirror

int MirroredSides(const store::Store_c&, int component);  // 0: as it was defined
bool IsMirrored(int sides);                               // or only turned
geoMatrix4x3_t MirrorWithin(const geoTransformation_t& frame, int sides);

struct Section_s {
    Vector_c height, width;  // where they lead; none without a main part
};
Section_s SectionUnder(int component);
// Its record and its inputs have just been turned or mirrored. `before`: its section until then.
void KeepSides(int component, const Section_s& before, const geoMatrix4x3_t& by);

// As those of rules.h, for one with these sides.
void PlaceComponent(db_component_fields_s&, int sides);
Vector_c OwnOffset(const db_component_fields_s&, int sides);
void PlaceByValues(int component, db_component_fields_s&);  // behind it: by the position values of a custom part

}  // namespace model::objects
