#pragma once

// The holes of a part: blocks "BO", a line for each hole with its place on the face that it is drilled from.

#include <string>
#include <vector>

#include "fabrication/nc/nc_part.h"

struct db_bolt_s;

struct ncHoleRecord_t {  // room that stamps keep free
    char face;
    double x, y, size;
    int bolt = 0;
    double diameter = 0;
};

class ncBoltHoles_c {
public:
    // Studs become marks. What can't be drilled square to a face stands in the log as a fault of the part.
    void Collect(const ncPart_t&, bool includeStuds);
    bool AddHoles(const std::vector<Vector_c>& places, double radius, char face, char reference);  // corner holes of contours
    void AddMark(char face, char reference, double x, double y);
    std::string Write() const;  // a block for each face
    const std::vector<ncHoleRecord_t>& HoleRecords() const { return records; }

private:
    struct Hole_s;
    void CollectGroup(const ncPart_t&, const db_bolt_s&, bool isStud);
    void AddHoleLine(const Hole_s&);
    void WriteHole(const Hole_s&);

    std::vector<std::string> lines;
    std::vector<ncHoleRecord_t> records;
};
