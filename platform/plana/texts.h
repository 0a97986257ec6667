#pragma once

// Texts that drawings keep and show, and values of model objects as drawings, lists and NC files write them.

#include <array>
#include <string>
#include <variant>
#include <vector>

#include "plana/classes.h"
#include "plana/records/small.h"

class lblDrawer_c;

struct drMarkElement_s {  // one element of a mark content
    std::string text;     // of user texts and symbols ("bramix@12"); of others the value, once it is known
    int kind = 1;      // the library's codes: 1 text, 2 line break, 3 symbol, 5 6 ends of a frame, 16 user attribute, 22 23 positions …
    std::string name;  // of attributes and templates
    int pair = 0;      // the same for both ends of a frame
    int frame_type = 0;
    std::string font = "romsim";
    int colour = 155;
    double height = 2.5;
    std::string shown;  // at most 80 bytes: as lists of elements show it
    struct Merge_s {    // kinds 53 to 56: how merged marks of reinforcement are put together
        std::string CCFont, CCFrame = "0", CCPrefix, CCSeparator, CCShowAlways = "0", BlockSeparator, BlockPrefixFont,
                            BlockPrefixFrame = "0", BlockPrefixMulti, BlockPrefixSingle, BlockSeparatorFont, BlockSeparatorFrame = "0";
        friend bool operator==(const Merge_s&, const Merge_s&) = default;
    } merge;
    std::array<int, 36> pullout{};  // kind 60: of the bending picture
    int unit = 0, precision = 0, format = 0;
    friend bool operator==(const drMarkElement_s&, const drMarkElement_s&) = default;
};

enum drUsualMark_e {
    DR_USUAL_PART_MARK,
    DR_USUAL_BOLT_MARK,
    DR_USUAL_CONNECTION_MARK,
    DR_USUAL_BARS_MARK,
    DR_USUAL_MESH_MARK,
    DR_USUAL_SURFACING_MARK
};

namespace drawings {

using PropertyValue_t = std::variant<int, double, std::string>;

class DrawingTexts_i {
public:
    // The text store. Equal texts share an identifier and are counted; an empty text is 0.
    int StoreText(int previous, const std::string& text);  // releases the previous one
    std::string GetStoredText(int id);
    int CopyText(int id);  // one user more
    void ReleaseText(int id);

    // Mark contents. Longer than the capacity: empty, never a cut text.
    bool ParseMarkContent(const std::string&, double lineSpace, std::vector<drMarkElement_s>&);
    std::string BuildMarkContent(const std::vector<drMarkElement_s>&, size_t capacity = 4096);
    std::string GetUsualMarkContent(drUsualMark_e, bool ofArrangement, const drFont_s&);  // of marks whose settings name none
    void AdjustLineSpace(std::string& content, double factor);                            // these two when old attribute files are read
    int ConvertColour(int);
    bool PrepareContentText(int id, std::string&);        // of a mark, with the values of its object
    bool PrepareObjectContentText(int id, std::string&);  // of a text or dimension

    // Sizes, in millimetres on paper
    double GetTextWidth(const std::string&, const drFont_c&);
    void GetContentSize(drObject_c&, int& lines, double& height);
    void GetFrameSize(drObject_c&, int frame, double& width, double& height);
    void MoveFramePoint(int frame, double angle, double height, double contentHeight, Vector_c&);
    drSize_s GetTextFileSize(const std::string& file, const drFont_c&);
    drSize_s GetEmbeddedObjectSize(const std::string& file, double sx, double sy);
    bool CheckFont(std::string& name);  // false: replaced by the default font

    std::string FormatDimension(const drDimension_s&, double length);
    std::string FormatScale(double);  // "1:10", in feet and inches 1/4" = 1'-0"
    bool PresentNumber(std::string&, bool grouping);
    bool HasLeftTags(int dimension, int set);   // first dimension of its set
    bool HasRightTags(int dimension, int set);  // last one
    int GetNeighbourDimension(int dimension, int previous);
    bool IsWholeSetSelected(int set);

    // Model objects
    std::string GetPositionText(int object, int kind, int = 0);  // 1 assembly or cast unit, 2 part, 4 with "/" and running number
    bool GetPositionTexts(int object, std::string& assembly, std::string& part);
    // 1 profile, 2 23 gross and net length in the user's notation, 22 27 the same in plain mm, 33 net length, 3 width, 11 height (of a
    // plate: its thickness), 4 position, 5 material, 6 finish, 7 class, 10 name, 21 length; bolts: 8 size, 9 standard, 13 name, 2 21 length
    std::string GetPartInfoText(int object, int code);
    double GetNetLength(int);
    double GetGrossLength(int);
    double GetWidth(int);
    double GetHeight(int);
    double GetVolume(int, int type);           // m³
    double GetArea(int, int type);             // m²
    double GetWeight(int, int type, int = 1);  // kg
    double GetNetWeight(int, int type, int = 1);
    double GetGrossWeight(int, int type, int = 1);
    bool IsPlateTurned(int part);
    double GetFlatTolerance();  // flat bars stand in a file of the environment
    bool FindFlat(const std::string& name, double thickness, double width);
    bool FindFlatBar(const std::string& material, double& thickness, double& width, std::string& profile);
    std::string GetFlatName();
    bool IsFlatBar(const std::string& profile, double& thickness, double& width);

    // Values by name. Object 0: the project. False: no such value for the object.
    bool GetReportProperty(const std::string& name, int object, int&);
    bool GetReportProperty(const std::string& name, int object, double&);
    bool GetReportProperty(const std::string& name, int object, std::string&);
    bool GetUserProperty(int id, const std::string& name, PropertyValue_t&);
    bool SetUserProperty(int id, const std::string& name, const PropertyValue_t&);
    bool GetModelUserProperty(int drawing, const std::string& name, PropertyValue_t&);  // attributes of the list entry
    bool SetModelUserProperty(int drawing, const std::string& name, const PropertyValue_t&);
    std::string GetWeldText(int weld, int number);  // 1 size, 2 and 3 the types of its two sides

    bool ComposeLabel(lblDrawer_c&, int object, const std::string& content, const Vector_c&, const Vector_c&, int, int, int, int, int);
    std::vector<Vector_c> GetOrientationMark(int part);  // four points
    std::vector<drMeasure_s> GetMeasures(int part, int count);
};

}  // namespace drawings
