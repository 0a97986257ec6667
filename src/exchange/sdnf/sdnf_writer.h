#pragma once

// The run of one SDNF export, and the writers of its records. The global coordinate system is the current one.

#include <map>
#include <set>
#include <string>

#include "corpa/records/part.h"
#include "misc/name_conversion.h"

struct qzArc_s;

class SdnfWriter_c {
public:
    explicit SdnfWriter_c(int macro);  // the object whose attributes are the parameters

    std::string Title();
    // Records; empty: the part cannot be written.
    std::string Member(const db_part_s&);
    std::string CurvedMember(const db_part_s&);
    std::string Plate(const db_part_s&);
    std::string Hole(const db_part_s& hole, int plate);  // of the plate that was written with this number

    bool IsVersion3() const { return isVersion3; }
    int LastNumber() const { return lastNumber; }  // of the plate written last

private:
    struct Axis_s;
    bool FindAxis(const db_part_s&, Axis_s&) const;
    void ApplyCuts(const db_part_s&, Axis_s&) const;
    void ApplyCuts(const db_part_s&, qzArc_s&, Axis_s&) const;
    void ApplyMirror(const db_part_s&, Axis_s&) const;
    std::string Head(const db_part_s&, const Axis_s&, int number, int revision, int digits) const;
    std::string Line(const Axis_s&, int digits) const;
    std::string Offsets(const Axis_s&, int digits) const;
    std::string Closing(const db_part_s&, int number) const;  // what only version 3 has, and the comment
    std::string Identifiers(const db_part_s&, int number) const;
    std::string Geometry(const db_part_s&, const std::string& mark, bool isHole) const;  // from line 2 on

    int MemberNumber(int part);
    int AssignNumber(int part);
    int FreeNumber();
    std::set<int>& StoredNumbers();
    int Revision(const char* attribute, int part) const;
    int Class(const db_part_s&) const;
    std::string PieceMark(int part) const;
    std::string Converted(std::string name, qz_conversion_table_t&) const;

    int macro, type, decimals, phaseOffset, markKind;
    bool isVersion3, considersOffsets, includesCuts;
    Vector_c origin;
    mutable qz_conversion_table_t profiles, materials;  // they remember names
    int counter = 1, lastNumber = 0, largestNumber = -1;
    std::set<int> takenNumbers{};
    std::map<int, int> writtenNumbers{};  // each with the part that got it first
};

bool sdnfIsWrittenAsPlate(const db_part_s&);  // a plate, or a beam with a plate's profile when the option says so
bool sdnfIsThreePointArc(const db_part_s&);
std::vector<db_part_s> sdnfBoltHoles(const db_part_s& plate);  // each as a body that cuts it
std::string sdnfQuoted(std::string text);
std::string sdnfNumbers(std::initializer_list<double> values, int decimals);
