/*
 * Gives access to a weld's record, its four seams and the two parts it joins. Seams are handed out
 * as copies: a caller changes one and gives it back through SetSeam, and until then the weld is
 * untouched. Where seams 1 and 2 run is worked out in global coordinates and then expressed in the
 * system of the main part. The runs given back with seam 1 are what MakePolygonWeld later turns
 * into the polygon, in the current system.
 */
#include "corpa/objects/co_weld.h"

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/co_visitor.h"
#include "corpa/objects/place.h"
#include "corpa/objects/seams.h"
#include "geometry/current_system.h"
#include "voluma/query_interface.h"

using namespace model;
using namespace model::objects;

namespace {

// Its setters change the copy alone and answer the copy, so that calls can be chained.
class Seam_c : public coWeldSeam_i {  // a copy of one seam
public:
    Seam_c(db_seam_s seam, int side, std::vector<WeldCrossSection_s> runs) : seam(std::move(seam)), side(side), runs(std::move(runs)) {}

    // Cuts off the fraction instead of rounding: a size of 6.7 gives 6.
    int GetIntegerSize() override { return int(seam.size); }
    coWeldSeam_i& SetType(int v) override {
        seam.type = v;
        return *this;
    }
    int GetType() override { return seam.type; }
    coWeldSeam_i& SetContour(int v) override {
        seam.contour = v;
        return *this;
    }
    int GetContour() override { return seam.contour; }
    coWeldSeam_i& SetFinish(int v) override {
        seam.finish = v;
        return *this;
    }
    int GetFinish() override { return seam.finish; }
    coWeldSeam_i& SetSizePrefix(std::string v) override {
        // Longer prefixes are cut to 20 characters without notice.
        seam.prefix = v.substr(0, 20);
        return *this;
    }
    std::string GetSizePrefix() override { return seam.prefix; }
    coWeldSeam_i& SetSeamValueA(std::string v) override {
        seam.section = std::move(v);
        return *this;
    }
    std::string GetSeamValueA() override { return seam.section; }
    coWeldSeam_i& SetSize(double v) override {
        seam.size = v;
        return *this;
    }
    double GetSize() override { return seam.size; }
    coWeldSeam_i& SetAngle(double v) override {
        seam.angle = v;
        return *this;
    }
    double GetAngle() override { return seam.angle; }
    coWeldSeam_i& SetLength(double v) override {
        seam.length = v;
        return *this;
    }
    double GetLength() override { return seam.length; }
    coWeldSeam_i& SetPitch(double v) override {
        seam.pitch = v;
        return *this;
    }
    double GetPitch() override { return seam.pitch; }
    coWeldSeam_i& SetRootOpening(double v) override {
        seam.rootOpening = v;
        return *this;
    }
    double GetRootOpening() override { return seam.rootOpening; }
    coWeldSeam_i& SetRootFace(double v) override {
        seam.rootFace = v;
        return *this;
    }
    double GetRootFace() override { return seam.rootFace; }
    coWeldSeam_i& SetEffectiveThroat(double v) override {
        seam.throat = v;
        return *this;
    }
    double GetEffectiveThroat() override { return seam.throat; }
    coWeldSeam_i& SetIncrements(int v) override {
        seam.increments = v;
        return *this;
    }
    int GetIncrements() override { return seam.increments; }
    coWeldSeam_i& SetSide(int v) override {
        side = v;
        return *this;
    }
    int GetSide() override { return side; }
    coWeldSeam_i& SetSeamValueB(std::vector<WeldCrossSection_s> v) override {
        runs = std::move(v);
        return *this;
    }
    std::vector<WeldCrossSection_s> GetSeamValueB() override { return runs; }
    coWeldSeam_i& SetSeamValueC(int) override { return *this; }

private:
    db_seam_s seam;
    int side;
    std::vector<WeldCrossSection_s> runs;
};

// Takes runs from one system to another. Paths and section points are places and take the shift of
// origin with them; a and b are directions and must be turned without it.
void move(std::vector<WeldCrossSection_s>& runs, const geoMatrix4x3_t& by) {
    for (WeldCrossSection_s& run : runs) {
        for (Vector_c& p : run.path) p = geometry::TransformPoint(by, p);
        for (Vector_c& v : run.a) v = geometry::TransformDirection(by, v);
        for (Vector_c& v : run.b) v = geometry::TransformDirection(by, v);
        for (Vector_c& p : run.points) p = geometry::TransformPoint(by, p);
    }
}

}  // namespace

bool coWeld_c::Accept(coVisitor_c& visitor) { return visitor.VisitWelding(this); }

// The settings are copied from the record, the runs computed afresh for each call. Seams 3 and 4
// come with empty runs.
std::shared_ptr<coWeldSeam_i> coWeld_c::GetSeam(int n) const {
    if (n < 1 || n > 4) return nullptr;
    std::vector<WeldCrossSection_s> runs;
    if (n <= 2) {
        // A copy, because ToGlobal rewrites the coordinates that SeamOf needs as global ones, and
        // the record has to keep its own.
        db_weld_s weld = Record();
        productmodel::ToGlobal(weld);
        runs = SeamOf(weld, n);
        const std::vector<Vector_c> system = GetCoordinateSystem();
        move(runs, SystemThrough(system.data()).toLocal);
    }
    return std::make_shared<Seam_c>(Record().seams[n - 1], n, std::move(runs));
}

bool coWeld_c::SetSeam(int n, const std::shared_ptr<coWeldSeam_i>& from) {
    if (n < 1 || n > 4 || !from) return false;
    db_seam_s& seam = Record().seams[n - 1];
    seam.type = from->GetType();
    seam.contour = from->GetContour();
    seam.finish = from->GetFinish();
    seam.prefix = from->GetSizePrefix();
    seam.section = from->GetSeamValueA();
    seam.size = from->GetSize();
    seam.angle = from->GetAngle();
    seam.length = from->GetLength();
    seam.pitch = from->GetPitch();
    seam.rootOpening = from->GetRootOpening();
    seam.rootFace = from->GetRootFace();
    seam.throat = from->GetEffectiveThroat();
    seam.increments = from->GetIncrements();
    // The runs go to this object and not into its record. A seam 1 without runs clears an earlier
    // path.
    if (n == 1) path = from->GetSeamValueB();
    return true;
}

// An id that is not a part is refused, and the earlier one stays.
bool coWeld_c::SetFirstConnectedPart(int part) {
    if (!isPart(typeOf(part))) return false;
    Record().main = part;
    return true;
}
int coWeld_c::GetFirstConnectedPart() const { return Record().main; }
bool coWeld_c::SetSecondConnectedPart(int part) {
    if (!isPart(typeOf(part))) return false;
    Record().secondary = part;
    return true;
}
int coWeld_c::GetSecondConnectedPart() const { return Record().secondary; }

// The path takes two steps: from the main part's system to global, then to the current system, in
// which the polygon is set. Of several runs the first one gives the polygon, and it needs at least
// two points.
bool coWeld_c::MakePolygonWeld() {
    std::vector<WeldCrossSection_s> runs = path;
    // Without a path from SetSeam, the line on which seam 1 runs now is taken.
    if (runs.empty() && GetSeam(1)) runs = GetSeam(1)->GetSeamValueB();
    if (runs.empty() || runs.front().path.size() < 2) return false;
    const std::vector<Vector_c> system = GetCoordinateSystem();
    move(runs, SystemThrough(system.data()).toGlobal);
    std::vector<Vector_c> polygon;
    for (const Vector_c& p : runs.front().path) polygon.push_back(geometry::ToLocal(p));
    return SetPolygon(polygon);
}

bool coWeld_c::IsPolygonWeld() const { return !Record().polygon.empty(); }
std::vector<Vector_c> coWeld_c::GetPolygon() const { return Record().polygon; }
// Fewer than two points are refused, so an empty list does not turn a polygon weld back into a
// plain one.
bool coWeld_c::SetPolygon(const std::vector<Vector_c>& points) {
    if (points.size() <= 1) return false;
    Record().polygon = points;
    return true;
}

Vector_c coWeld_c::GetDirection() const { return Record().direction; }

std::vector<Vector_c> coWeld_c::GetCoordinateSystem() const {
    // That of the main part: it stays when the weld changes between its two forms.
    db_frame_s frame;
    // Without a position of the main part the global axes serve, with points 1000 from the origin,
    // so callers can count on four points.
    if (!ReadPosition(Record().main, 0, frame)) return {{0, 0, 0}, {1000, 0, 0}, {0, 1000, 0}, {0, 0, 1000}};
    const geoMatrix4x3_t system = SystemThrough(frame.p).toGlobal;
    // The frame holds three points; the fourth is made by going 1000 along the local z axis.
    return {frame.p[0], frame.p[1], frame.p[2], geometry::TransformPoint(system, {0, 0, 1000})};
}

solids::Solid_t coWeld_c::GetSolid() const { return solids::GetQueryInterface()->sol_create(GetId()); }

// Takes exactly one id for each index: 0 sets the main part, any other index the secondary one.
// The answer is 1 or 0.
int coWeld_c::SetInput(int index, const Ids_t& ids) {
    return ids.size() == 1 && (index == 0 ? SetFirstConnectedPart(ids[0]) : SetSecondConnectedPart(ids[0]));
}

int coWeld_c::SetInput(int, const std::vector<Vector_c>& points) { return SetPolygon(points); }
// The model gets both parts beside the record, so they have to be set before the weld is inserted.
int coWeld_c::InsertRecord() { return Model_i::Get()->CreateWeld(Record(), Record().main, Record().secondary); }
