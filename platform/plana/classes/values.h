#pragma once

// Values that drawing objects take and answer.

#include <string>
#include <vector>

#include "plana/records/graphics.h"

class grclaPolygon_c {  // corners with the bulge of the edge behind each: height over chord, positive left of the way, 0.5 a half circle
public:
    grclaPolygon_c() = default;
    explicit grclaPolygon_c(std::vector<drVertex_s> vertices) : vertices(std::move(vertices)) {}
    explicit grclaPolygon_c(const std::vector<Vector_c>& points) { SetPoints(points); }
    int GetCount() const { return static_cast<int>(vertices.size()); }
    bool GetPointAt(int i, Vector_c&) const;  // all four: false when out of range
    bool GetBulgeAt(int i, double&) const;
    bool SetPointAt(int i, const Vector_c&);
    bool SetBulgeAt(int i, double);
    void SetPoints(const std::vector<Vector_c>&);  // straight edges
    const std::vector<drVertex_s>& Vertices() const { return vertices; }

private:
    std::vector<drVertex_s> vertices;
};

class drFont_c {
public:
    drFont_c() = default;
    explicit drFont_c(const drFont_s&);
    const std::string& GetName() const { return name; }
    void SetName(const std::string& n) { name = n; }
    double GetHeight() const { return height; }
    void SetHeight(double h) { height = h; }
    int GetColour() const { return colour; }
    void SetColour(int c) { colour = c; }
    bool IsBold() const { return bold; }
    void SetBold(bool on) { bold = on; }
    bool IsItalic() const { return italic; }
    void SetItalic(bool on) { italic = on; }
    bool IsUnderlined() const { return underline; }
    void SetUnderlined(bool on) { underline = on; }
    drFont_s Record() const;

    std::string ToString() const;               // name;height;colour;b;i;u
    static drFont_c Parse(const std::string&);  // what is missing stays as made

private:
    std::string name = "romsim";
    double height = 2.5;
    int colour = 155;
    bool bold = false, italic = false, underline = false;
};

struct grclaPlacingDistanceAttributes_c {
    double minimum = 2, margin = 1, search = 100;
};
struct grclaPlacingQuarterAttributes_c {
    bool first = true, second = true, third = true, fourth = true;  // none set counts as the first
};
class grclaPlacingAttributes_c {
public:
    grclaPlacingAttributes_c() = default;
    explicit grclaPlacingAttributes_c(const drPlacing_s&);
    drPlacing_s Record() const;

    bool free = true;  // false: the object stays where it is
    grclaPlacingDistanceAttributes_c distances;
    grclaPlacingQuarterAttributes_c quarters;
};

class MarkContentItem_i {  // a tag of a view label, a detail or a section mark
public:
    virtual ~MarkContentItem_i() = default;
    virtual bool SetOffsets(double horizontal, double vertical, int follow = 1) = 0;
    virtual bool GetOffsets(double& horizontal, double& vertical) const = 0;
    virtual bool SetText(const std::string& content, int follow = 1) = 0;  // mark content
    virtual std::string GetText() const = 0;
    virtual bool SetRotation(int, int follow = 1) = 0;
    virtual int GetRotation() const = 0;
    virtual bool SetPosition(int, int follow = 1) = 0;  // 0 to 15
    virtual int GetPosition() const = 0;
    virtual bool SetShowOn(int, int follow = 1) = 0;  // bits: 1 and 2
    virtual int GetShowOn() const = 0;
    virtual bool SetAlignment(int, int follow = 1) = 0;  // 0 left, 1 centre, 2 right
    virtual int GetAlignment() const = 0;
};

class drContentItem_c : public MarkContentItem_i {  // over the record that holds it
public:
    explicit drContentItem_c(drContent_s* content = nullptr) : content(content) {}
    bool SetOffsets(double horizontal, double vertical, int follow = 1) override;
    bool GetOffsets(double& horizontal, double& vertical) const override;
    bool SetText(const std::string& content, int follow = 1) override;
    std::string GetText() const override;
    bool SetRotation(int, int follow = 1) override;
    int GetRotation() const override;
    bool SetPosition(int, int follow = 1) override;
    int GetPosition() const override;
    bool SetShowOn(int, int follow = 1) override;
    int GetShowOn() const override;
    bool SetAlignment(int, int follow = 1) override;
    int GetAlignment() const override;

private:
    drContent_s* content;
};

class grclaViewLabel_c {  // the label of a view: its tags, symbol and line
public:
    explicit grclaViewLabel_c(drLabel_s&);
    MarkContentItem_i& Tag(int i) { return tags[i < 0 || i > 4 ? 0 : i]; }

    struct Symbol_s {
        int index;
        double size;
        Vector_c position;
    };
    Symbol_s GetSymbol() const { return {label.symbol_index, label.symbol_size, {label.symbol_x, label.symbol_y, 0}}; }
    int GetColour() const { return label.symbol_colour; }
    void SetColour(int colour) { label.symbol_colour = colour; }
    int GetPosition() const { return label.position; }
    void SetPosition(int position) { label.position = position; }

private:
    drLabel_s& label;
    drContentItem_c tags[5];
};

struct grclaDrawingViewCreationRow_ci {  // a row of the view creation table
    int viewType = 0;                    // GrViewType_e
    int creation = 0;                    // 0 off, 1 automatic, 2 on
    std::string label, file;             // file: view attributes
    friend bool operator==(const grclaDrawingViewCreationRow_ci&, const grclaDrawingViewCreationRow_ci&) = default;
};
struct grclaViewSetDimensioningRow_c {
    std::string filter, rule, parameter;
    friend bool operator==(const grclaViewSetDimensioningRow_c&, const grclaViewSetDimensioningRow_c&) = default;
};

struct drLineType_s {
    int id = 0;
    std::string name, description;
    double length = 0;             // of the pattern
    std::vector<double> elements;  // > 0 dash, < 0 gap, 0 dot
};
class expLineTypeCollection_c {  // 0 to 7 are built in; the others come from the line-type file and are told to the graphics kit
public:
    static expLineTypeCollection_c* GetInstance();  // never null
    const std::vector<drLineType_s>& Records();
    const drLineType_s* Find(int id);
    void Reload();  // another environment

private:
    std::vector<drLineType_s> records;
};

class grdrDrawingName_c {
public:
    // "W [P1]", "A [A/1 - 2]". False: longer than 79 bytes, or nothing to name.
    static bool GetDrawingName(int kind, int object, int sheet, std::string& nameKey);
    static bool GetDrawingNameWithoutPrefix(int kind, int object, int sheet, std::string&);
};
