#pragma once

// The commands of the system that our applications use, with their arguments in the right kinds. Others: Application_c::Call.
// Points are in the current plane. What creates answers the identifier; 0 is failure everywhere.

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "component_client/application.h"
#include "component_client/records.h"

namespace component {

struct SectionSize_s {
    double height = 0, width = 0;
};

class Commands_c {
public:
    using Plane_t = Record_s<200>;

    explicit Commands_c(Application_c& application) : application(application) {}

    // A copy in a mirror has what its original has on its left on its right. The application works it out as the original: while this is
    // on, it sees all places in a mirror, and what it makes there lies where it belongs.
    void SeeInMirror(bool isOn) { isMirrored = isOn; }
    Vector_c Seen(const Vector_c& p) const { return isMirrored ? Vector_c{p.x, -p.y, p.z} : p; }  // and back

    // A curved member, or one with corners, is worked on where another one meets it: there it is a straight one for whoever asks.
    struct Straight_s {
        int part = 0;  // 0: none
        Vector_c start, end, up;
    };
    void SeeStraight(const Straight_s& one) { straight = one; }

    // Where a beam ends and the next one begins, on a column, both are one for whoever asks for the first.
    struct Continued_s {
        int part = 0, next = 0;  // 0: none
        Vector_c start, end;     // of both together
        Vector_c joint;          // between them
    };
    void SeeAsOne(const Continued_s& both) { continued = both; }

    Plane_t CurrentPlane();
    void GoToPlane(Plane_t);
    bool SetPlane(Vector_c origin, Vector_c xPoint, Vector_c planePoint);

    std::vector<Vector_c> CenterLine(int part);                         // without its fittings
    std::optional<std::array<Vector_c, 3>> CoordinateSystem(int part);  // origin, a point along it, a point towards its top
    std::vector<Vector_c> PiercingPoints(int part, Vector_c a, Vector_c b);
    enum Body_e { Whole, AsCut };
    std::pair<Vector_c, Vector_c> Extrema(int id, Body_e = Whole);  // its least and greatest coordinates
    // By all its components but that one, with the parts that these have made, and perhaps by hand; only what lies beside another part
    std::vector<int> JoinedParts(int part, int exceptBy, int beside = 0, bool alsoByHand = false);
    bool Clash(int a, int b);                         // they have some place in common
    double Value(int id, std::string_view property);  // as in reports
    std::string Name(int part);
    std::optional<SectionSize_s> SizeAt(int part, double place);     // from 0 to 1 along its center line; none: the same all along
    std::optional<double> Attribute(int id, std::string_view name);  // a number that the user gave it
    std::string AttributeText(int id, std::string_view name);        // a text; empty when it has none
    bool WorksInInches();
    std::string DefaultMaterial();
    std::string DefaultBoltStandard();
    std::string PlateName();  // what the profiles of plates begin with
    bool HasBolts(std::string_view standard, double size);

    int CreateBeam(ucmd_part_record_t&, Vector_c start, Vector_c end);
    int CreateContourPlate(ucmd_part_record_t&, std::span<const Vector_c> corners);
    bool RoundCorner(int plate, int number, double radius, std::span<const Vector_c> corners);  // counted from 1, of those it was made with
    int CreateFitting(int part, std::array<Vector_c, 3> plane);                                 // the side of positive z goes away
    int CreatePlaneCut(int part, std::array<Vector_c, 3> plane);                                // so does here, without making it longer
    int CreatePartCut(int part, int cutter);                                                    // the cutter stays, too
    int CreateWeld(ucmd_weld_record_t&, int main, int secondary);
    int CreateBolts(ucmd_part_record_t&, std::span<const int> parts, Vector_c start, Vector_c end);
    void SetOnlyCutting(bool);  // what is made from now on goes again: it takes no part's place that the component made before
    void Delete(int id);
    std::string WhyNot();  // the last of these that answered 0; the session log tells it, too

    int AddInfoText(std::string_view line);
    void Tell(std::string_view message);  // of the group "joint"; where the component can't be made, lists tell it as the reason
    void Tell(std::string_view message, std::string_view value);       // in place of its "%s"
    void Warn(std::string_view message, std::string_view value = {});  // and the symbol of the component, too

private:
    std::vector<Vector_c> Seen(std::span<const Vector_c>) const;
    std::vector<Vector_c> PiercingContinued(const Vector_c& a, const Vector_c& b);
    std::array<Vector_c, 3> SeenPlane(const std::array<Vector_c, 3>&) const;  // the same side of it goes away

    Application_c& application;
    bool isMirrored = false;
    Straight_s straight;
    Continued_s continued;
};

}  // namespace component
