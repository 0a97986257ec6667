#pragma once

// The run of one SDNF import, and the readers of its records.

#include <map>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "exchange/api/parts.h"
#include "exchange/api/text_fields.h"
#include "misc/name_conversion.h"

struct SdnfExtension_s {
    std::string name, type, value;
};

struct SdnfRecord_s {  // of a member or a plate. What a record doesn't tell stays as in the one before
    int number = 0, position = 0, status = 0, group = 0, revision = 0;  // position: of a member the cardinal point
    int identifier = 0;                                                 // in the program that wrote it
    std::string type, displayName, mark, series, grade;
    std::vector<SdnfExtension_s> extensions;

    // Members
    std::string section;
    const double* twinGap = nullptr;  // two parts with this gap make one section
    double rotation = 0;
    int mirrorX = 0, mirrorY = 0;
    Vector_c orientation{0, 0, 1}, start, end, startOffset, endOffset;  // lengths in millimetres
    double startSetback = 0, endSetback = 0, offsetZ = 0, offsetY = 0;
    int connections[12] = {}, fabricatorNote = 0;
    bool isArc = false;
    Vector_c centre, arcNormal;
    double sweep = 0;  // radians

    // Plates and holes
    double thickness = 0, plateOffset = 0;
    int arcFlag = 0, plate = 0;  // of a hole: the plate's number
    struct Vertex_s {
        Vector_c p;
        double radius = 0;
        int flag = 0;
    };
    std::vector<Vertex_s> faces[2];  // version 2 has only the first
};

class SdnfReader_c {
public:
    SdnfReader_c(int macro, std::string logFile);

    void SetContent(std::string_view text) { content = text; }
    bool BeginsWithTitle();
    bool ReadConnections();   // the packets "40"
    bool ReadPackets();       // all others, and makes their parts
    bool HasVersion() const;  // false: its title is that of the other one
    int Made() const { return made; }
    const std::string& Why() const { return why; }  // reading has ended

    // One line of the log file. Kinds are "Message ", "Error   " and "Warning ".
    void Log(const char* kind, const std::string& text) const;
    int Failed() const { return failed; }
    const std::string& UnknownUnit() const { return unknownUnit; }  // of a length that was taken as millimetres
    void Free() { lines = TextLines_c({}); }

private:
    enum Line_e { End, Packet, Data, Extension };
    Line_e Next();
    bool GoesOn();  // the packet, with another line of data
    template <class Parse>
    bool Line(Parse&&);  // an extension line in its place counts as read
    bool Zeros(int count);
    bool Identifiers();

    bool ReadTitle();
    bool ReadConnectionPacket();
    template <class Read, class Make>
    bool ReadRecords(const char* packet, int count, int& made, Read&&, Make&&);
    bool ReadMembers(bool isCurved, int& made);
    bool ReadMember(bool isCurved);
    bool ReadPlates(int& made);
    bool ReadPlate();
    bool ReadHoles(int& made);
    bool ReadHole();
    bool ReadFaces(int count);
    bool ReadExtensions();
    void SetMark(const std::string& mark);
    void SetGrade(std::string grade);
    double UnitFactor(std::string_view unit);
    void LoadTwinProfiles();

    int CreateMember();
    void FitEnds();
    int CreateArc(const qz_part_attributes_t&, const Vector_c& start, const Vector_c& end);
    int CreatePlate();
    int CreateHole();
    int CreateOutline(bool withOffset);
    qz_part_attributes_t Attributes() const;
    void WriteAttributes(int part, bool isFirst);
    void WriteExtensions(int part);
    int Refuse(const std::string& what);

    int macro;
    std::string logFile;
    int type, markKind, phaseOffset;
    bool isVersion3, considersOffsets, includesCuts;
    Vector_c origin;
    std::string series, markAttribute;
    bool storesNumbers, swapsNameAndMark;

    std::string_view content, line;
    TextLines_c lines{{}};
    bool isPushedBack = false;
    std::string packet;
    double lengthUnit = 1, thicknessUnit = 1;
    SdnfRecord_s record;
    qz_conversion_table_t profiles, materials;
    std::map<std::string, double, std::less<>> twins;         // section prefix → gap
    std::unordered_map<int, std::string> connectionCodes[2];  // member number → code, at both ends
    struct End_s {
        int part;
        geoTransformation_t square;  // x along the part
    };
    std::vector<End_s> ends;                   // that are set back: they are cut when their plates are there
    std::unordered_multimap<int, int> plates;  // of the last packet: number → part
    int failed = 0, made = 0;
    std::string why, unknownUnit;
};

std::optional<double> sdnf_unit_factor(std::string_view unit);  // to millimetres; none: the unit is unknown
