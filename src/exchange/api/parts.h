#pragma once

// Makes the parts of an import, cuts them and writes their attributes. Points are in the current plane, and so are the positions of parts.
// Each answers the new object; 0: it was refused, and the session log tells why.

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/tools/progress.h"
#include "corpa/records/part.h"

struct qz_part_attributes_t {
    std::string partSeries{}, assemblySeries{};  // "P\100"; empty: that of loose parts
    std::string name{}, material{}, finish{};    // without a material the usual one
    int group = 0;                               // class
    int phase = 0;                               // 0: the current one
    db_place_s place{};
    double radius = 0;  // of a curved beam,
    int curvePlane = 0, segments = 0;
    std::string number{};  // by which the file knows it: in those of this program its identifier, or GUID
};

class qzPlan_c {  // the parts made while it lives belong to a plan, when the import asks for one
public:
    explicit qzPlan_c(int macro);
    ~qzPlan_c();
    qzPlan_c(const qzPlan_c&) = delete;
    qzPlan_c& operator=(const qzPlan_c&) = delete;

private:
    const int macro, plan;
};

int qz_beam(const qz_part_attributes_t&, const std::string& profile, const Vector_c& start, const Vector_c& end);
int qz_polybeam(const qz_part_attributes_t&, const std::string& profile, std::span<const Vector_c> points);  // two points: a beam
int qz_polygon_plate(const qz_part_attributes_t&, double thickness, std::span<const Vector_c> points);       // in the current plane
// Of the parts since the last call, as far as they have stayed: a sentence for the user. Empty: the file has told the grade of all.
std::string qzTellWithoutGrade();
bool qzIsWithoutGrade(int part);              // one of these
bool qzIsWithoutSeries(int part);             // the same of numbering series
std::string qzNumberInFile(int part);         // until the next call of qzTellWithoutGrade
db_series_s qzSeries(std::string_view text);  // its prefix and its start number, 1 when there is none

constexpr char qzImporting[] = "albl_Importing_parts";  // the title of its progress

// A part from each row of a file; how many were made. The user sees how far it is. After a cancel no more are made, and the dispatcher
// takes back what there is.
template <class Rows, class Make>
int qzMakeParts(Rows&& rows, Make make) {
    Progress_c progress(qzImporting, std::size(rows));
    int made = 0;
    for (auto&& row : rows) {
        if (!progress.Next()) break;
        made += make(row) != 0;
    }
    return made;
}

// In the upright plane through two points
int qz_fitting(int part, const Vector_c& a, const Vector_c& b);
int qz_line_cut(int part, const Vector_c& a, const Vector_c& b);
int qz_cut(int cutter, int part);

int qz_chamfer_vertex(int part, int vertex, int type, double x, double y, std::span<const Vector_c> points);  // from 1, by its place

int qz_set_attribute_int(std::string_view name, int object, int);  // 1 written
int qz_set_attribute_double(std::string_view name, int object, double);
int qz_set_attribute_string(std::string_view name, int object, std::string_view);
