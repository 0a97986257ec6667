#pragma once

// What the application implements for the template engine: a handler that knows the objects and their fields, and a drawer.
// The order of the operations is fixed. Texts are UTF-8 and valid until the next call on the same object.

namespace Wenta {

class DtTemplate;

class DtValue {
public:
    virtual void SetText(const char*) = 0;
    virtual void SetDouble(double) = 0;
    virtual void SetInt(int) = 0;
    virtual int GetType() = 0;              // 0 no value, 1 integer, 2 double, 3 text
    virtual int GetText(const char**) = 0;  // values of other kinds are converted; 0 done, 1 without a value
    virtual int GetDouble(double*) = 0;
    virtual int GetInt(int*) = 0;
    virtual void Clear() = 0;

protected:
    ~DtValue() = default;
};

struct DtOrigin_s {  // where a field's component stands, and the key of its row's object
    double x, y;
    int key;
};

class DtHandlerInterface {
public:
    // 0: `out` holds the text; 2: the engine writes the number with its decimals
    virtual int FormatValue(DtTemplate*, int component, int element, int key, DtValue* in, DtValue* out, const char* quantity,
                            const char* unit, const char* accuracy, int decimals) = 0;
    // Once a run. The arrays stay the handler's; they are untouched when the count is 0. Parent key -1: a top row. A row belongs to the row
    // whose key is its parent key and whose component is the parent of its own.
    virtual int GetRows(DtTemplate*, int** objectKeys, int** componentIds, int** parentKeys, int* count) = 0;
    virtual int UnansweredQuery(DtTemplate*, int, int, int, int, const char*, DtValue*, int) = 0;  // never called
    virtual int GetFieldValue(DtTemplate*, int component, int element, int objectKey, int parentKey, const char* name, DtValue* out) = 0;
    // (2 answered, 1 not)
    // 1 run begins, 2 page begins, 3 page ends, 4 run ends, 5 draw this element: 0 drawn, 2 the engine does it
    virtual int HandleEvent(int event, DtTemplate*, int component, int element, int key, double scale, const DtOrigin_s* origin) = 0;
    virtual int IgnoredNotice(DtTemplate*, int, int) = 0;  // never called, like the two below
    virtual int EmptyTextQuery(DtTemplate*, int, int, int, const char*, const char** text) = 0;
    virtual int UnansweredRequest(DtTemplate*, int, int, int, const char*, const char*, int) = 0;
    virtual ~DtHandlerInterface() = default;
};

class DtDrawerInterface {  // millimetres of the sheet or page, y up
public:
    virtual int MoveTo(double x, double y) = 0;
    virtual int LineTo(double x, double y) = 0;
    virtual int Circle(double radius) = 0;
    virtual int FillPolygon(int count, const double* x, const double* y, const double* arcs) = 0;  // null: straight
    virtual int SetFill(int colour, int style) = 0;
    virtual int SetGraphicText(const char* font, int colour, int lineWidth, int, double width, double height, double slant) = 0;
    virtual int SetText(const char* font, double width, double height, int colour, int style) = 0;
    virtual double TextLength(const char*) = 0;   // of graphic text
    virtual double TextLength2(const char*) = 0;  // of the other
    virtual int ArcTo(double x, double y, double bulge) = 0;
    virtual int SetColour(int) = 0;
    virtual int SetLineWidth(int) = 0;
    virtual int SetLineType(int) = 0;
    virtual int Text(double x, double y, double angle, const char*) = 0;   // graphic text
    virtual int Text2(double x, double y, double angle, const char*) = 0;  // the other
    virtual int Bitmap(double x, double y, int, double width, double height, const char* file) = 0;
    virtual int Symbol(int number, double x, double y, int colour, double height, double width, double angle, double spare) = 0;
    virtual int IsReady() = 0;
    virtual int HasOwnFonts() = 0;
    virtual int Reserved(int) = 0;
    virtual ~DtDrawerInterface() = default;
};

}  // namespace Wenta
