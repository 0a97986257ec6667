#pragma once

// A part as the machines take it. x runs along the part, y across its web, z through it. Of channels and angles the web lies at the
// smallest z, of angles the leg at the smallest y; the flange of a T lies at the smallest z. The machine looks against z at the front.

#include <optional>
#include <string>
#include <vector>

#include "voluma/solid.h"

enum ncProfileType_e {
    NC_I = 1,
    NC_ANGLE = 2,
    NC_CHANNEL = 4,
    NC_PLATE = 5,
    NC_ROUND_BAR = 6,
    NC_TUBE = 7,
    NC_BOX = 8,
    NC_CHANNEL_C = 9,
    NC_T = 10,
    NC_LIPPED_C = 16,
    NC_ROUND_HOLLOW = 21,
    NC_CONTOUR_PLATE = 51,
    NC_FOLDED_PLATE = 52
};

struct ncProfileRecord_t {
    int type = 0;                  // ncProfileType_e, or any other of the catalog
    double height = 0, width = 0;  // of a plate: its width and its thickness
    double webThickness = 0, flangeThickness = 0, radius = 0, flangeThickness2 = 0, flangeSlope = 0;

    bool IsPlate() const { return type == NC_PLATE || type == NC_CONTOUR_PLATE || type == NC_FOLDED_PLATE; }
    bool IsTube() const { return type == NC_TUBE || type == NC_ROUND_HOLLOW; }
};

struct ncPart_t {
    int id = 0;
    ncProfileRecord_t profile;
    std::string code;       // NcProfileCode of its type; "B" for an unwrapped tube
    solids::Solid_t solid;  // without its bolt holes, in the part's NC system
    solids::Solid_t round;  // of an unwrapped tube: as it is in the model
    geoTransformation_t system;
    geometry::Extrema_c box;    // as long as the part, as high and deep as the bar that it is cut from
    double angles[4] = {};      // saw cuts: web start, web end, flange start, flange end; degrees
    bool isOnlySawn = false;    // at these angles: nothing else is cut off
    bool isSwapped = false;     // a plate that lies across, so that its length is not less than its width, or as the shop's flat bar is
    bool isReversed = false;    // x runs from the part's end to its start
    bool keepsSide = false;     // of a plate: its ribs, or what one side is coated with, lie up
    bool isFromBehind = false;  // z runs against the part's own one
    bool showsWidth = false;    // y runs along the section's width: of a T, and of a flat whose width stands first in its profile
    bool isUnfolded = false, isUnwrapped = false;
    bool isBentLater = false;  // it gets its camber or twist when it is cut and drilled
    bool isTapered = false;    // its section changes from end to end, so that flanges or walls lie aslant

    double Length() const { return box.max.x - box.min.x; }
    double Width() const { return box.max.y - box.min.y; }
};

const char* NcProfileCode(int profileType);  // "I", "L", "U", "B", "RU", "RO", "M", "T", "C", else "SO"
std::string NcPartProfileCode(int part);
ncProfileRecord_t NcProfileRecord(int part);  // type 0: unknown profile, or an item
bool NcIsUnwrappedTube(int part);
bool NcUnfoldPolybeam(int part);  // false: written as it is bent, in its plane

enum ncTurn_e { NC_AS_IT_LIES, NC_TURNED_ABOUT_X, NC_TURNED_ABOUT_Y, NC_TURNED_ABOUT_Z };  // by 180 degrees

// Nothing, and why in the log, when it has no body to make a file of. A tube that is not unwrapped has holes in both walls.
// Turned parts are only those whose bar lies as before then, such as a beam, or a channel about z.
std::optional<ncPart_t> NcReadPart(int part, bool mayUnwrap = true, ncTurn_e = NC_AS_IT_LIES);

class ncBeside_c {  // while it lives, what lies beside a part that is bent later answers for its place on the straight bar
public:
    explicit ncBeside_c(const ncPart_t&);
    ~ncBeside_c();
    ncBeside_c(const ncBeside_c&) = delete;
    ncBeside_c& operator=(const ncBeside_c&) = delete;

private:
    int shape, before;
};

double NcRound(double value, int decimals);  // halves up
