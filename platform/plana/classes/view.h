/*
 * Declares the view, its filter and the drawing as objects over their records. The methods read
 * and change the record held in memory, and nothing reaches the database until Insert or Modify is
 * called. A usual change therefore sets values first and calls Modify once, which finds out by
 * itself what differs from the stored record and tells the rest of the drawing.
 */
#pragma once

#include <memory>

#include "plana/classes/record_object.h"
#include "plana/classes/values.h"
#include "plana/records/view.h"

class grclaView_c : public drRecordObject_c<grclaView_c, drView_s> {
public:
    grclaView_c() = default;
    bool Insert() override;  // takes the next free world
    bool Modify() override;
    bool Delete() override;  // with everything in it
    int GetWorld() const { return Fields().world; }
    drView_s GetRecord() const { return Fields(); }
    bool SetRecord(const drView_s&);  // all but identifier and world

    // Each of these values is a field of the record, and Modify compares several of them with the
    // stored ones, so set all that belong together before calling it.
    DR_VALUE(Name, name)
    DR_VALUE(Origin, origin)
    void Turn(double aboutX, double aboutY);  // a 3-D view, in degrees from how it was made; another one stays
    bool SetScale(double, int follow = 1);    // refused unless it is above 0
    double GetScale() const { return Fields().scale; }
    DR_VALUE(Extrema, box)
    DR_VALUE(SecondExtrema, display_box)
    DR_VALUE(CoordinateSystem, system)
    DR_VALUE(DisplaySystem, display_system)
    DR_VALUE(CurvePoints, curve)
    int GetParent() const { return Fields().parent; }
    // The record keeps the opposite, fixed, so a cleared field means relative placing.
    bool IsRelativePlacing() const { return !Fields().fixed; }
    bool IsContainer() const;
    bool IsListingExcluded() const { return Fields().exclude_from_list; }
    bool IsSectionView() const;
    bool ForbidsSectionViews() const;
    // Two points make only a straight line, so a curve needs at least three.
    bool IsCurved() const { return Fields().curve.size() > 2; }
    // One matching bit is enough: a mask of two flags answers true when either is set, and 0 is
    // always false.
    bool IsKind(int bits) const { return (Fields().placement & static_cast<uint32_t>(bits)) != 0; }  // drViewPlacement_e
    drBox_s GetExtendedBox() const;  // with the neighbourhood that neighbour parts may stand in
    int GetKind() const { return Fields().view_type; }
    bool SetKind(int type) {
        Fields().view_type = type;
        return true;
    }
    DR_VALUE(CutGroup, cut_group)
    grclaViewLabel_c Label() { return grclaViewLabel_c(Fields().label.value); }

    // Holds more than drViewPlacement_e: the two bits telling that the view has filters of its own
    // lie here too, so change single flags rather than replace the whole number.
    DR_VALUE(Placement, placement)
    DR_VALUE(Parts, parts)
    DR_VALUE(Neighbours, neighbours)
    DR_VALUE(Bars, bars)
    DR_VALUE(NeighbourBars, neighbour_bars)
    DR_VALUE(Meshes, meshes)
    DR_VALUE(NeighbourMeshes, neighbour_meshes)
    DR_VALUE(Surfacing, surfacing)
    DR_VALUE(Welds, welds)
    DR_VALUE(Bolts, bolts)
    DR_VALUE(Grid, grid)
    DR_VALUE(Filter, filter)
    DR_VALUE(DetailedSettings, detailed_settings)

    void RequestUpdate(int code);  // 1 parts, 2 neighbour parts, 4 reinforcement, 0x400 neighbour reinforcement
    // The caller owns the patch and has to insert it; if the pointer goes first, the patch goes
    // with it.
    std::unique_ptr<drObject_c> CreateLinePatch(const Vector_c& a, const Vector_c& b);  // covers lines between two points; not yet inserted
};

class grclaFilter_c : public drRecordObject_c<grclaFilter_c, drViewFilter_s> {
public:
    grclaFilter_c() = default;
};

class drDrawing_c : public drRecordObject_c<drDrawing_c, drDrawing_s> {
public:
    drDrawing_c() = default;
    drDrawing_s GetProperties() const { return Fields(); }
    DR_VALUE(Name, name)
    std::string GetTitle(int i) const { return i < 0 || i > 2 ? std::string() : Fields().titles[i]; }
    // Takes 0 to 2 and refuses other numbers, for which GetTitle answers an empty string.
    bool SetTitle(int i, const std::string&);
    DR_VALUE(Kind, kind)
    std::string GetFilterText(bool neighbours) const;
    bool SetFilterText(bool neighbours, const std::string&);
    DR_VALUE(Layout, layout)
    std::string GetClassifierText() const;
    bool SetClassifierText(const std::string&);
    DR_VALUE(DetailedSettings, detailed_settings)
};
