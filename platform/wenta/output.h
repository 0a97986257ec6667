#pragma once

#include "wenta/template.h"

namespace Wenta {

struct DtOutputSettings_s {
    int destination = 1;  // 1 file, 2 drawing world
    int format = 2;       // 1 graphics, 2 text, 4 HTML
    int one = 1;
    double x = 0, y = 0;           // where graphics begin
    const char* target = nullptr;  // file
};

class DtOutput {  // one run. Files are written beside the target; without Finish nothing appears
public:
    virtual int SetSettings(const DtOutputSettings_s&) = 0;
    virtual int SetDrawer(DtDrawerInterface*) = 0;
    virtual int SetXsltCommand(const char*) = 0;  // HTML is written directly: no other program runs
    virtual int Layout(DtTemplate*, int firstRow, double scale, bool dynamicWidth, double* width, double* height) = 0;
    virtual int SetTransparent(int) = 0;
    virtual int SetFirstPage(int) = 0;
    virtual int SetColours(int) = 0;
    virtual int Begin() = 0;
    virtual int Run(DtTemplate*, int firstRow, double scale) = 0;
    virtual int Run(DtTemplate*, int firstRow, double xScale, double yScale) = 0;
    virtual int Finish(int deleteIntermediate) = 0;

protected:
    ~DtOutput() = default;
};

}  // namespace Wenta
