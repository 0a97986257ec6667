/*
 * Gives the hand-drawn shapes, the embedded or linked items and the plug-in object their classes
 * over stored records. Drawn shapes and foreign items both use drGraphic_s and differ by the shape
 * number that their constructor writes into it. A drawn shape is moved through its vertices:
 * Places() lists them, and grclaPlaceable_c reads or shifts what is listed. A foreign item carries
 * a second record, foreign, beside the graphic one, so it has its own versions of the calls that
 * read and write the drawing. The plug-in object derives from drObject_c directly and so has no
 * position to set.
 */
#pragma once

// What is drawn by hand, files and links in drawings, plug-in objects.

#include <set>

#include "plana/classes/placeable.h"
#include "plana/records/graphics.h"

// T is the final class itself, passed down so that drRecordObject_c can hand visitors the real
// type. All shapes share one record type, so the number is what tells a line (1) from a circle (2)
// in a record.
template <class T, int shape>
class drGraphicOf_c : public drRecordObject_c<T, drGraphic_s, grclaPlaceable_c> {
public:
    using Record_t = drGraphic_s;
    // DR_VALUE expands to code that names Record_t. The base depends on T, so the compiler
    // wouldn't find the name there by itself; the alias above has to stay.
    DR_VALUE(LineType, linetype)
    DR_VALUE(Colour, color)
    DR_VALUE(Arrow, arrow)
    DR_VALUE(Hatch, hatch)

protected:
    drGraphicOf_c() { this->Fields().shape = shape; }
    // Every vertex counts as part of the position, so SetPosition shifts the whole outline and
    // GetPosition returns the first vertex. With no vertices both return false.
    typename grclaPlaceable_c::Place_s Places() override {
        // placing and base stay null: SetPlacingFixed then changes just the flag.
        typename grclaPlaceable_c::Place_s place{{}, &this->Fields().fixed};
        // The loop takes references because the addresses must point into the record. They hold
        // until the vector of points is resized, so the list is built afresh on each call and
        // shouldn't be kept.
        for (drVertex_s& v : this->Fields().points) place.points.push_back(&v.point);
        return place;
    }
};

class drLine_c : public drGraphicOf_c<drLine_c, 1> {
public:
    bool GetPoints(Vector_c& start, Vector_c& end) const;
    bool SetPoints(const Vector_c& start, const Vector_c& end);  // keeps the bulge
    bool SetPointsAndBulge(const Vector_c& start, const Vector_c& end, double bulge);
    double GetBulge() const;
};

class grclaArc_c : public drGraphicOf_c<grclaArc_c, 6> {
public:
    bool GetArcEndPoints(Vector_c& start, Vector_c& end) const;
    bool GetArcPoints(Vector_c& start, Vector_c& middle, Vector_c& end) const;
    bool SetArcPoints(const Vector_c& start, const Vector_c& end, double bulge);
    bool SetArcRadius(double);                         // the ends stay; false when they are farther apart than its diameter
    drCoordinateSystem_s GetCoordinateSystem() const;  // at the centre, x to the start
};

class grclaCircle_c : public drGraphicOf_c<grclaCircle_c, 2> {
public:
    Vector_c GetCentre() const;
    bool SetCentre(const Vector_c&);
    double GetRadius() const;
    bool SetRadius(double);
};

class drRectangle_c : public drGraphicOf_c<drRectangle_c, 3> {
public:
    std::vector<Vector_c> GetCorners() const;  // four, counter-clockwise from the lower left
    bool GetPoints(Vector_c& a, Vector_c& b) const;
    bool SetPoints(const Vector_c& a, const Vector_c& b);
};

class drPolygon_c : public drGraphicOf_c<drPolygon_c, 4> {
public:
    bool GetPolygon(grclaPolygon_c&, double& bulge) const;
    bool SetPolygon(const grclaPolygon_c&);
};

class drPolyline_c : public drGraphicOf_c<drPolyline_c, 5> {
public:
    bool GetPolylinePolygon(grclaPolygon_c&, double& bulge) const;
    bool SetPolylinePolygon(const grclaPolygon_c&);
};

class grclaCloud_c : public drGraphicOf_c<grclaCloud_c, 11> {
public:
    bool GetCloudPolygon(grclaPolygon_c&, double& bulge) const;  // its outline; the bulge of the arcs along it
    bool SetCloudPolygon(const grclaPolygon_c&, double bulge);
};

// A graphic object that shows something from outside. Inserted, it is a rectangle with a child that names the file, address or drawing.
class drForeignGraphic_c : public grclaPlaceable_c {
public:
    // Overriding one Select hides the other overload of that name; the using line after it keeps
    // the plain Select() callable.
    bool Select(int id) override;
    using drObject_c::Select;
    bool Insert() override;
    bool Modify() override;
    std::string GetName() const { return foreign.identifier; }  // file or address
    // The setters on foreign change the copy in memory and return true whatever they are given; a
    // name isn't checked for being an existing file or address.
    bool SetName(const std::string& name) {
        foreign.identifier = name;
        return true;
    }
    bool GetSize(double& width, double& height) const;
    bool SetSize(double width, double height);
    int GetScalingType() const { return foreign.scaling_type; }
    bool SetScalingType(int type) {
        foreign.scaling_type = type;
        return true;
    }
    bool GetScale(double& x, double& y) const {
        x = foreign.scale_x;
        y = foreign.scale_y;
        return true;
    }
    bool SetScale(double x, double y) {
        foreign.scale_x = x;
        foreign.scale_y = y;
        return true;
    }
    std::string GetExtraInfo() const { return foreign.extra_info; }
    bool SetExtraInfo(const std::string& info) {
        foreign.extra_info = info;
        return true;
    }
    drFont_c GetFont() const;
    bool SetFont(const drFont_c&, int follow = 1);
    const drForeignObject_s& GetForeignObject() const { return foreign; }
    // Replaces every field at once, file_type included, so the caller passes the file_type that
    // the object is to have.
    bool SetForeignObject(const drForeignObject_s& object) {
        foreign = object;
        return true;
    }

protected:
    using grclaPlaceable_c::grclaPlaceable_c;
    Place_s Places() override;
    // The cast isn't checked. It holds because drForeignOf_c builds its objects on a drGraphic_s.
    drGraphic_s& Graphic() { return static_cast<drGraphic_s&>(*record); }
    const drGraphic_s& Graphic() const { return static_cast<const drGraphic_s&>(*record); }
    drForeignObject_s foreign;
    friend std::unique_ptr<drObject_c> drMakeObject(std::shared_ptr<model::store::Record_s>);
};

// Sets two numbers that belong together: the shape in the graphic record and the file type in
// foreign. A new grclaTextFile_c, for example, starts with shape 8 and file_type 2.
template <class T, int shape, int fileType>
class drForeignOf_c : public drRecordObject_c<T, drGraphic_s, drForeignGraphic_c> {
protected:
    drForeignOf_c() {
        this->Fields().shape = shape;
        this->foreign.file_type = fileType;
    }
};
class grclaTextFile_c : public drForeignOf_c<grclaTextFile_c, 8, 2> {};
class grclaEmbeddedObject_c : public drForeignOf_c<grclaEmbeddedObject_c, 9, 3> {};  // DWG or DXF
class grclaLink_c : public drForeignOf_c<grclaLink_c, 7, 1> {};
class grclaDrawingLink_c : public drForeignOf_c<grclaDrawingLink_c, 10, 4> {
public:
    int GetLinkedDrawing() const;  // 0: none of the name
    bool SetLinkedDrawing(int drawing);
};

class grclaPluginInput_c {  // points in a view, or an object
public:
    grclaPluginInput_c(int view, std::vector<Vector_c> points) : input{view, 0, std::move(points)} {}
    // An input holds either points or an object, and the object's identifier decides which: 0
    // means points. An input built here with object 0 would therefore read as a point input with
    // an empty list.
    grclaPluginInput_c(int view, int object) : input{view, object, {}} {}
    explicit grclaPluginInput_c(drPluginInput_s input) : input(std::move(input)) {}
    const std::vector<Vector_c>& GetPoints() const { return input.points; }
    int GetObjectId() const { return input.object; }
    bool IsObjectInput() const { return input.object != 0; }
    int GetView() const { return input.view; }
    const drPluginInput_s& Record() const { return input; }

private:
    drPluginInput_s input;
};

class grclaPlugin_c : public drRecordObject_c<grclaPlugin_c, drPlugin_s> {
public:
    grclaPlugin_c() = default;
    std::string GetName() const { return Fields().name; }
    bool SetName(const std::string&);  // at most 255 bytes
    const std::map<std::string, model::store::Value_t>& GetAttributes() const { return Fields().attributes; }
    // Builds a new set, so the identifiers come out sorted and without duplicates, and changing
    // the result leaves the record alone.
    std::set<int> GetChildren() const { return {Fields().children.begin(), Fields().children.end()}; }
    // Stores a copy at the end of the list; inputs keep the order in which they were added, and
    // equal ones aren't merged.
    void AddInput(const grclaPluginInput_c& input) { Fields().inputs.push_back(input.Record()); }
    bool Explode();                                      // its objects stay, on their own
    static int IsPluginChild(int id, int = 0, int = 0);  // the plug-in object that it belongs to, 0 none
};
