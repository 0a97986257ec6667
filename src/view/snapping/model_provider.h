#pragma once

// The candidates of the objects under the pointer of a model view.

#include "view/snapping/snap_engine.h"

class ioPickObjectsProvider_ci : public seltPickerObjectsProviderInterface_c {
public:
    // With the clip planes that the view has now. onto: the plane into which all candidates drop, if any.
    explicit ioPickObjectsProvider_ci(int view, const std::optional<geoTransformation_t>& onto = {});

    // By clip planes, so that nobody sees it: a point, or all of a line. Before it drops.
    bool IsCutAway(const Vector_c& point) const { return IsCutAway(snapping::Line_t{point, point}); }
    bool IsCutAway(const snapping::Line_t&) const;

    seltPointItems_t GetReferencePoints(const seltSnapQuery_t&) override;  // points, and where grid lines cross
    seltPointItems_t GetCenterPoints(const seltSnapQuery_t&) override;
    seltPointItems_t GetMiddlePoints(const seltSnapQuery_t&) override { return {}; }  // the engine finds those of lines
    seltLineItems_t GetReferenceLines(const seltSnapQuery_t&) override;
    seltPointItems_t GetEndPoints(const seltSnapQuery_t&) override;
    seltLineItems_t GetGeometryLines(const seltSnapQuery_t&) override;
    seltLineItems_t GetGraphicLines(const seltSnapQuery_t&) override;

private:
    struct ClipPlane_s {
        Vector_c point, normal;
    };
    Vector_c Dropped(const Vector_c&) const;
    void Add(seltPointItems_t&, const Vector_c&, const seltSource_t&, const seltSnapQuery_t&) const;  // when it is near
    void Add(seltLineItems_t&, const seltLineItems_t&, const seltSource_t&) const;

    int view;
    std::optional<geoTransformation_t> onto;
    std::vector<ClipPlane_s> clipPlanes;
};

// Keeps arcs, and the lines near the point; while they are more than QZ_NLINES_INSIDE_PICK_TOLERANCE_LIMIT, only ever nearer ones.
int io_limit_lines_in_tolerance(const Vector_c& point, double tolerance, seltLineItems_t&);

bool io_snap_pair_filter(int a, int b);  // the edges of one body make no intersections
