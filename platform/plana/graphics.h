#pragma once

// Pens, segments, snapping, and what plots and exports need. Graphics go to the 2-D kit; each drawing view has a segment group there.

#include <memory>
#include <string>
#include <vector>

#include "plana/classes.h"
#include "plana/presentation.h"
#include "plana/records/small.h"
#include "plana/selection.h"

struct dxksegment_s;

class drVisualisation_c {  // helpers that the editor shows
public:
#define DR_SHOWN(Name, start)                     \
    bool Is##Name() const { return m_##Name; }    \
    void Set##Name(bool on) { m_##Name = on; }    \
    void Toggle##Name() { m_##Name = !m_##Name; } \
                                                  \
private:                                          \
    bool m_##Name = start;                        \
                                                  \
public:
    DR_SHOWN(AnchorSymbols, false)
    DR_SHOWN(LeaderLinePoints, false)
    DR_SHOWN(BasePoints, false)
    DR_SHOWN(Symbols, true)
    DR_SHOWN(PlotterWidths, false)
#undef DR_SHOWN
};

class drSymbolRecorder_c {  // symbols that the drawers of model views place while a picture is made
public:
    struct Symbol_s {
        Vector_c position;
        double values[4];
    };
    bool IsActive() const { return active; }
    void Start() {
        active = true;
        symbols.clear();
    }
    std::vector<Symbol_s> Stop() {
        active = false;
        return std::move(symbols);
    }
    void Add(const Vector_c& p, double s2, double s1, double s3, double s4) {
        if (active) symbols.push_back({p, {s1, s2, s3, s4}});
    }

private:
    bool active = false;
    std::vector<Symbol_s> symbols;
};

struct drGridLabel_s {
    Vector_c frame[2], text[2];  // lower left and upper right corners
};

namespace drawings {

class DrawingGraphics_i {
public:
    // Pens of the current view; each answers the previous value.
    int SetPenColour(int);
    int SetPenLineType(int);
    int SetPenFill(int colour, int mode);
    void SetPen(int colour, int type, int width);
    void ResetPen();

    // Temporary graphics in the group of the current view
    void BeginTemporaryGraphics(int = 1000);
    bool OpenSegment(int key, int sub, int parent = 0);  // a pick answers key and sub
    void CloseSegment();
    bool DeleteSegment(int key, int sub);
    std::unique_ptr<grprPrimitiveGroup_c> CreatePresentation(drObject_c&);

    // Snapping, in the coordinates of the working view; empty: nothing there
    using Hits_t = std::vector<drSelected_s>;
    enum Whose_e { OWN_PARTS = 1, NEIGHBOURS = 2, ALL_PARTS = OWN_PARTS | NEIGHBOURS };
    std::vector<drSnapLine_s> SnapOutlines(const Hits_t&);                         // of parts
    std::vector<drSnapLine_s> SnapSymbols(const Hits_t&);                          // of bolts and welds
    std::vector<drSnapLine_s> SnapReferenceLines(const Hits_t&, Whose_e);          // between the points by which parts were made
    std::vector<drSnapLine_s> SnapExtendedReferenceLines(const Hits_t&, Whose_e);  // 100 m further
    std::vector<drSnapLine_s> SnapAxes(const Hits_t&);                             // centre lines of parts
    std::vector<drSnapLine_s> SnapGridLines(const Hits_t&);
    std::vector<drSnapLine_s> SnapGraphics(const Hits_t&);
    std::vector<drSnapPoint_s> SnapPoints(const Hits_t&, int kind);  // 1 ends, 2 middles, 4 centres
    std::vector<drSnapPoint_s> SnapReferencePoints(const Hits_t&);   // ends of those lines of parts, each once
    std::vector<drSnapPoint_s> SnapOutlinePoints(const Hits_t&);

    drVisualisation_c& Visualisation();
    int GetColourMode();  // 1 black and white, 2 grey, 3 colour
    void SetColourMode(int);
    bool IsBlackAndWhite();
    void PrintGreyScale();
    void BeginPictureColours();  // white background
    void EndPictureColours();
    int ExchangePresentationState(int);  // -1 while a picture of a template is drawn

    // Parts of lines behind marks and texts are left out
    void PrepareLineClip();
    void SetLineClip(int off);
    int ClipLine(double* x0, double* y0, double* x1, double* y1, dxksegment_s*);  // the kit's user line clip

    // Around plots and exports of several drawings
    void AfterSheets(int = 0);
    void ShowViewFrames(bool);

    drSymbolRecorder_c& SymbolRecorder();
    bool GetGridLabelGeometry(grclaGridLine_c&, const Vector_c (&reference)[2], const Vector_c (&label)[2], const bool (&negative)[2],
                              drGridLabel_s (&result)[2]);
    std::vector<drViewport_s> GetViewports();
    bool GetSheetLocation(double& x, double& y);
    void ReportMissing(const std::string& name, int kind);  // 0 symbol library, 1 bitmap

    // Switches of menus and developer commands
    void SetProtectDrawing(int);
    int GetProtectDrawing();
    void SetFreePlacing(bool);
    void SetUsePartCuts(bool);
    void StartDebugLog(const std::string& folder);
    void SetMessageLog(bool, const std::string& folder);
    void SaveMessageLog();
    void CreatePreview(const char*);
    void PrintIntelligence();
    void RefreshIntelligence();
};

}  // namespace drawings
