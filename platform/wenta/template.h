#pragma once

// A loaded template: components with elements in them. Results are 0 done or found, anything else not.

#include "wenta/interfaces.h"

namespace Wenta {

enum DtComponentKind_e {
    DT_REPORT_HEADER = 51,
    DT_PAGE_HEADER = 52,
    DT_ROW = 53,
    DT_PAGE_FOOTER = 54,
    DT_REPORT_FOOTER = 55,
};
enum DtElementKind_e {
    DT_TEXT = 1,
    DT_VALUE = 2,
    DT_LINE = 3,
    DT_RECTANGLE = 4,
    DT_SYMBOL = 5,
    DT_CIRCLE = 6,
    DT_BITMAP = 7,
    DT_POLYGON = 8,
    DT_PICTURE = 9,
};
enum DtValueCode_e {
    DT_WIDTH = 1,
    DT_HEIGHT = 2,
    DT_X = 3,  // from the lower left corner of the component, like y
    DT_Y = 4,
    DT_TEXT_OF = 5,
    DT_FORMULA = 6,
    DT_DATA_TYPE = 9,  // 1 integer, 2 double, 3 text
    DT_QUANTITY = 10,
    DT_UNIT = 11,
    DT_DECIMALS = 12,
    DT_ACCURACY = 13,
    DT_ALIGNMENT = 14,
    DT_NAME = 27,
    DT_FILE_NAME = 28,
    DT_PAGE_HEIGHT = 32,  // of the template; 0 endless
    DT_CONTENT = 46,      // of a row: its content type
};

class DtElement {
public:
    virtual int GetId() = 0;
    virtual int GetKind() = 0;
    virtual int GetValue(int code, DtValue*) = 0;
    virtual int GetValue(const char* name, DtValue*) = 0;  // any key of the template file

protected:
    ~DtElement() = default;
};

class DtComponent {
public:
    virtual int GetId() = 0;
    virtual int GetKind() = 0;
    virtual DtComponent* GetFirstChild() = 0;  // rows below this row
    virtual DtComponent* GetNextChild() = 0;   // null at the end
    virtual int GetValue(int code, DtValue*) = 0;
    virtual int GetValue(const char* name, DtValue*) = 0;

protected:
    ~DtComponent() = default;
};

class DtTemplate {
public:
    virtual int GetId() = 0;
    virtual bool IsGraphical() = 0;
    virtual int SetHandler(DtHandlerInterface*) = 0;
    virtual DtComponent* GetFirstComponent() = 0;  // of the top level, in the order of the file
    virtual DtComponent* GetNextComponent() = 0;
    virtual DtComponent* GetComponent(int id) = 0;  // anywhere
    virtual DtElement* GetElement(int id) = 0;
    virtual int GetRowInPage() = 0;  // number of the row that is being written, from 1
    virtual int GetValue(int code, DtValue*) = 0;
    virtual int ResetRows() = 0;  // before it is run again
    virtual int ResetLayout() = 0;

protected:
    ~DtTemplate() = default;
};

}  // namespace Wenta
