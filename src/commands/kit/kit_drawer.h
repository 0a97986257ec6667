#pragma once

// Draws what the drawing library shows into the 2-D views, and keeps the trees that it was given, by world and identifier. "plana/drawer.h"
// tells about the operations.

#include <map>

#include "commands/kit/kit_presentation_world.h"
#include "plana/drawer.h"

class KitDrawer_ci : public grprDrawer_c {
public:
    ~KitDrawer_ci() override;

    grprView_ci* CreateCurrentView() override;               // its children are copies
    grprView_ci* FindView(int id, bool allWorlds) override;  // in several worlds: the one of the highest
    std::vector<grprView_ci*> GetViewsInCurrentWorld() override;
    std::vector<std::shared_ptr<const grprView_ci>> CreateViewsOfAllWorlds() override;
    bool AddView(grprView_ci*) override;  // in place of another one with its identifier
    bool RedrawView(int id, bool highlighted) override;
    bool RemoveView(int id) override;
    bool RemoveViewsOfCurrentWorld();  // true when all of them could be erased
    double GetTextLength(const grprTextPrimitive_ci&) override;
    bool GetSymbolSize(const grprSymbolPrimitive_ci&, double& width, double& height) override;
    geometry::Extrema_c GetBoundingBox(const grprPrimitive_c&) override;

private:
    using Views_t = std::map<int, std::unique_ptr<grprView_ci>>;
    const Views_t& CurrentViews() const;

    grafoPresentationWorld_c m_World;
    std::map<int, Views_t> m_GroupsInView;
};

KitDrawer_ci& KitDrawerInstance();
