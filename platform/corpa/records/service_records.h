#pragma once

// What belongs to the model as a whole: project, phases, lots, revisions, numbering series, views, windows.
// Their further attributes (phase manager, model variables) are user attributes of the object.

#include <map>

#include "corpa/records/types.h"
#include "corpa/store/id_map.h"
#include "corpa/store/record.h"
#include "geometry/plain.h"

struct db_project_c_tag : model::store::RecordOf<db_project_c_tag, DB_PROJECT> {  // its attributes are the model variables
    int number[3]{};
    std::string description;
    std::string text[11];  // text[i]: text i + 1 of the dialog
    std::string guid;
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_revision_c_tag : model::store::RecordOf<db_revision_c_tag, DB_REVISION> {
    int drawing = 0;  // → drawing
    int number = 0;
    int date[3]{};  // created, checked, approved: seconds of the wall clock, 0 none
    std::string mark;
    std::string text[8];
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_lot_c_tag : model::store::RecordOf<db_lot_c_tag, DB_LOT> {
    int number = 0;
    std::string name;
    double max_weight = 0;
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_phase_c_tag : model::store::RecordOf<db_phase_c_tag, DB_PHASE> {
    int number = 0;
    std::string name;
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_numbering_s : model::store::RecordOf<db_numbering_s, DB_NUMBERING_SERIES> {  // one series
    std::string prefix;
    int start = 0, kind = 0;
    unsigned family = 0;
    std::map<std::string, int> numbers;  // comparison key → number
    model::store::IdMap_c seen;          // object → its modification when it was numbered
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_text_s : model::store::RecordOf<db_text_s, DB_STORED_TEXT> {
    int kind = 0;
    std::string name, text;
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_plan_s : model::store::RecordOf<db_plan_s, DB_PLAN> {
    int kind = 0;
    std::string name, file;
    std::map<std::string, model::store::Value_t> values;
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_deleted_s : model::store::RecordOf<db_deleted_s, DB_DELETED_TRACE> {  // what is left of a deleted object
    int object = 0, objectType = 0, stamp = 0;                                  // stamp: number of the commit
    std::string guid;
    void Visit(model::store::FieldVisitor_i&) override;
};

struct applView_t : model::store::RecordOf<applView_t, DB_VIEW> {  // state = "record mark", id = "row identifier"
    // Behind each field: its place in the classic row of 1,368 bytes, by which some callers speak of it.
    int view_number = 0;                                              //    8  1…9 model view shown, 10… drawing view, -id stored only
    int view_type = 0;                                                //   12  0 2-D kit, 1 3-D kit
    int visibility = 0;                                               //   16  shown in a window
    int projection = 0;                                               //   20  angle code: 0 plane, 1 2 12 rotated
    int limit_ranges = 0;                                             //   24  four 4-bit values: points, parts, short parts, bolts
    int plane_flag = 0;                                               //   28
    double depth_up = 0, depth_down = 0, rotate_z = 0, rotate_x = 0;  // 32 40 48 56
    geoTransformation_t view_system, display_system;                  //   64 264
    double plane[11]{};                                               //  464  two values, three global points
    Vector_c box_min, box_max;                                        //  552 576  work area, also "camera vectors"
    unsigned flags_a = 0, flags_b = 0, flags_c = 0, flags_d = 0;  //  600 604 608 612  objects shown, in components, display types, texts
    int joint_text = 0, point_type = 0;                           //  616 620
    double text_value = 0;                                        //  624  this and point_type also "scale flag" and "scale"
    std::string name;                                             //  632  at most 83 characters
    std::string geometry;                                         //  716  "%d %d %d %d"
    unsigned flags_e = 0;  //  800  0x1 orthogonal 0x2 perspective 0x8 filter active 0x80, 0x10000000 kind of drawing context
    double limits[4]{};    //  808
    int share = 0;         //  840
    std::string representation, view_filter;  //  844 1101  at most 256
    int filter_number = 0;                    // 1360  stored rule text
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_applwindow_s : model::store::RecordOf<db_applwindow_s, DB_WINDOW> {
    int kind = 0;           // -252 window of a 3-D model view, 252 of any other
    int view_number = 0;    // the view shown
    int window_number = 0;  // 1 to 8, unique within the view
    double area[4]{};       // world area, given to the dialog kit
    int placement[4]{};     // x, y, width, height
    std::string title;      // at most 62 characters
    void Visit(model::store::FieldVisitor_i&) override;
};
