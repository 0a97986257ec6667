/*
 * Declares the tree that nests objects by assembly instead of by father; as it has no menus, it
 * gets no groups of equations either.
 */
#pragma once

#include "catalogs/browser/browser_tree.h"

// The assemblies, with their members below them.
class diaAssemblyBrowserTreeControl_ci : public diaModelBrowserTreeControl_ci {
public:
    diaAssemblyBrowserTreeControl_ci(const DString_c& field, int parentObject);
    bool Fill(diaBrowserFill_e) override;

private:
    void AddChildren(int row, const coCommonObject_c&) override;
    int OwnerOf(int object) const override;
    Ids_t Shown() const override;
    bool HasMenus() const override { return false; }
};
