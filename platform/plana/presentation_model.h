#pragma once

#include <memory>
#include <string>

#include "plana/presentation.h"

// Collects drawing calls into one segment. The static functions add to the innermost open segment of the process; without one they do
// nothing. They answer 0, like the calls of the graphics kit.
class grprPresentationModelHelper_ci {
public:
    grprPresentationModelHelper_ci();
    ~grprPresentationModelHelper_ci();  // drops a segment that nobody fetched
    grprPresentationModelHelper_ci(const grprPresentationModelHelper_ci&) = delete;
    grprPresentationModelHelper_ci& operator=(const grprPresentationModelHelper_ci&) = delete;

    bool OpenSegment(int pickId, int level, int segmentClass, int type);  // nests
    std::unique_ptr<grprGraphicalSegment_ci> GetCreatedSegment();         // closes what is open; null when nothing was opened

    static int MoveTo(double x, double y);
    static int LineTo(double x, double y);
    static int ArcTo(double x, double y, double arcValue);
    static int Circle(double radius);                                                       // around the current position
    static int Fill(int count, const double* x, const double* y, const double* arcValues);  // arcValues may be null
    static int SetFill(int colour, int style);
    static int SetColor(int);
    static int SetLineWidth(int);
    static int SetLineType(int);
    static int SetGText(const char* font, int colour, int width, int, double w, double h, double slant);  // stroke fonts
    static int SetText(const char* font, double w, double h, int colour, int);                            // other fonts
    static int Text(double x, double y, double angle, const char* text);
    static int Bitmap(double x, double y, int, double w, double h, const char* file);
    static int Symbol(int number, double x, double y, int, double v1, double v2, double v3, double v4);
    static int AddGroup(grprPrimitiveGroup_c*);       // takes it over, also when no segment is open
    static int SetSymbolLibrary(const std::string&);  // of the next symbols; "bramix" at start

private:
    struct State_s;
    std::unique_ptr<State_s> state;
};
