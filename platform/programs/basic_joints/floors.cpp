/*
 * Sorts the noted floor parts by where lines along a plate's normal pierce them: low ones carry
 * the plate, higher ones are listed for cutting. FloorsUnder only reports; Open cuts the ids it is
 * handed, while both OpenAround find their floors themselves through floorsAt. Only floors that
 * notedFloors returns can be listed as opened or found by OpenAround.
 */
#include "floors.h"

#include <algorithm>
#include <array>

#include "geometry/vector_math.h"

using namespace geometry;

namespace {

constexpr double thickest = 18;  // of a chequer plate, with what lies under it
constexpr double anyThickness = 1000;

std::vector<int> notedFloors(Workshop_c& shop) {
    std::vector<int> floors;
    for (const char* const name : {"__under_post", "__under_post_2", "__under_post_3", "__under_post_4"})
        if (const int id = int(shop.Ordered(name))) floors.push_back(id);
    return floors;
}

// So high above these places; 0: the floor is at none of them
double topAt(Workshop_c& shop, int floor, const std::vector<Vector_c>& places, const Vector_c& up) {
    double top = 0;
    for (const Vector_c& place : places)
        for (const Vector_c& p : shop.system.PiercingPoints(floor, place, place + up)) top = std::max(top, Dot(p - place, up));
    return top;
}

std::vector<Vector_c> outlineOf(const Vector_c& middle, const Vector_c& x, const Vector_c& y) {  // half its sizes
    return {middle, middle + x, middle - x, middle + y, middle - y, middle + x + y, middle + x - y, middle - x + y, middle - x - y};
}
std::vector<Vector_c> outlineOf(const Plate_s& plate) {
    return outlineOf(plate.centre, plate.up * (plate.height / 2), Cross(plate.normal, plate.up) * (plate.width / 2));
}

// Goes by the distance between the first and last point met, not by height as topAt does. One
// place with two points closer than the limit is enough: at 18 a floor 6 thick stays and one of 30
// drops out.
std::vector<int> floorsAt(Workshop_c& shop, const std::vector<Vector_c>& places, const Vector_c& up, double most = anyThickness) {
    std::vector<int> floors = notedFloors(shop);
    std::erase_if(floors, [&](int id) {
        return std::ranges::none_of(places, [&](const Vector_c& place) {
            const std::vector<Vector_c> faces = shop.system.PiercingPoints(id, place, place + up);
            return faces.size() > 1 && Distance(faces.front(), faces.back()) < most;
        });
    });
    return floors;
}

}  // namespace

Floors_s FloorsUnder(Workshop_c& shop, const Plate_s& plate, const BoltSpan_s& span) {
    if (!shop.HasNewValues(OnChequerPlates) || Dot(plate.normal, shop.Upwards()) < Workshop_c::nearlyUpright) return {};
    const bool seesAll = shop.HasNewValues(OneByOne);
    const Vector_c y = Cross(plate.normal, plate.up);
    // The centre is tested in any case. Bolt places are added so that a floor under a single bolt
    // counts too: width 80 and aside 10 put them at 50 and -30.
    std::vector<Vector_c> held{plate.centre};
    for (const double row : seesAll ? shop.BoltRows(span) : std::vector<double>())
        for (const double aside : {-span.width / 2, span.width / 2})
            held.push_back(plate.centre + plate.up * row + y * (span.aside + aside));
    Floors_s floors;
    if (const int bearing = int(shop.Ordered("__bolted_through")); bearing && shop.HasNewValues(OverTheWeb)) {
        floors.carrying.push_back(bearing);
        // Taken without the limit that applies to the noted floors below.
        floors.thickness = topAt(shop, bearing, held, plate.normal);
    }
    for (const int id : notedFloors(shop)) {
        const double top = topAt(shop, id, held, plate.normal);
        if (top > 0 && top < thickest) {
            floors.carrying.push_back(id);
            // Heights are all measured from the same plate, so the greatest counts, not the sum:
            // 12 and 8 give 12.
            floors.thickness = std::max(floors.thickness, top);
        } else if (seesAll && topAt(shop, id, outlineOf(plate), plate.normal) > thickest) {
            floors.opened.push_back(id);
        }
    }
    return floors;
}

void Open(Workshop_c& shop, const Plate_s& plate, const std::vector<int>& floors) {
    constexpr double through = 250;
    const double clear = shop.Usual(5, 0.1875), length = plate.height + 2 * clear, depth = plate.width + 2 * clear;
    // Half the enlarged size back from the centre: a plate of 200 by 100 with 5 clear is cut 210
    // by 110, from 105 and 55 away.
    const Vector_c y = Cross(plate.normal, plate.up), corner = plate.centre - plate.up * (length / 2) - y * (depth / 2);
    for (const int id : floors) shop.CutOut({id, corner, plate.up, y, length, depth, through}, 0);
}

void OpenAround(Workshop_c& shop, const Plate_s& plate) {
    if (shop.HasNewValues(OneByOne)) Open(shop, plate, floorsAt(shop, outlineOf(plate), plate.normal));
}

void OpenAround(Workshop_c& shop, int post) {
    if (!shop.HasNewValues(OpenedFloors)) return;
    const std::vector<Vector_c> axis = shop.system.CenterLine(post);
    // The lower end, whichever way the post was drawn. It refers into the axis, which must outlive
    // it.
    const Vector_c up = shop.Upwards(), &foot = Dot(axis.back() - axis.front(), up) > 0 ? axis.front() : axis.back();
    const Section_s section = shop.SectionOf(post);
    const Vector_c x = section.up * (section.height / 2), y = Cross(up, section.up) * (section.width / 2);
    const bool seesAll = shop.HasNewValues(OneByOne);
    // Without the wider look only the foot of the axis is probed, and floors of 18 or more are
    // left uncut.
    for (const int id : floorsAt(shop, seesAll ? outlineOf(foot, x, y) : std::vector{foot}, up, seesAll ? anyThickness : thickest))
        shop.CutOpening(id, post);
}
