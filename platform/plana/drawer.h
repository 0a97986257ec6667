#pragma once

// The drawer that the application registers with SetPresentationDrawer. Without one the library keeps drawings all the same and shows
// nothing.
//
// "View" means two things here. The library hands over one grprView_ci for each drawing object: its identifier is that of the object, and
// the object's world is current meanwhile. CreateCurrentView makes the other sort: the view of a whole world, whose children are those.

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "plana/presentation.h"

class drObject_c;

class grprDrawer_c {
public:
    virtual ~grprDrawer_c() = default;
    virtual grprView_ci* CreateCurrentView() = 0;                    // of the current world, with its system, scale and gaps; caller owns
    virtual grprView_ci* FindView(int id, bool allWorlds) = 0;       // null when unknown
    virtual std::vector<grprView_ci*> GetViewsInCurrentWorld() = 0;  // not owned
    virtual std::vector<std::shared_ptr<const grprView_ci>> CreateViewsOfAllWorlds() = 0;
    virtual bool AddView(grprView_ci*) = 0;  // drawn and taken over; the answer is always false and means nothing
    virtual bool RedrawView(int id, bool highlighted) = 0;
    virtual bool RemoveView(int id) = 0;                            // erased and deleted
    virtual double GetTextLength(const grprTextPrimitive_ci&) = 0;  // millimetres on paper
    virtual bool GetSymbolSize(const grprSymbolPrimitive_ci&, double& width, double& height) = 0;
    virtual geometry::Extrema_c GetBoundingBox(const grprPrimitive_c&) = 0;  // rough; see grprGetExtrema
};

// Presentations made by libraries of others. None is the normal state.
class grprPresentationPluginCaller_c {
public:
    virtual ~grprPresentationPluginCaller_c() = default;
    virtual void SetPluginFolder(const char*) = 0;
    virtual void SetDrawer(grprDrawer_c*) = 0;
    virtual std::unique_ptr<grprPrimitiveGroup_c> CreateFieldGraphics(int object, const char* name,
                                                                      const grprGraphicalSegment_ci& frame) = 0;
    // Null keeps the standard tree.
    virtual std::unique_ptr<grprPrimitiveGroup_c> CreatePresentation(const drObject_c&, const char* name,
                                                                     const grprPrimitiveGroup_c& standard) = 0;
    virtual void ListPresentations(int kind, std::map<std::string, std::string>&) = 0;
    virtual std::string Describe(const char* id) = 0;
    virtual bool IsAvailable(int kind, std::function<void(const char*)> log) = 0;
    virtual void SetRebarLeaderLineHook(std::function<void(int rebar, std::vector<Vector_c>& line)>) = 0;
};
