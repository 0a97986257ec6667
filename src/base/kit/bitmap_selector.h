#pragma once

// Pictures with labels in a dialog, of which the user selects some: a grid of cells in a work area of its own. It looks for the pictures
// of a cell when the cell comes near to what is visible.

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "fenestra/commands.h"

struct ras_image_s;

class IKitBitmapSelectorHandler {  // the dialog's side
public:
    virtual ~IKitBitmapSelectorHandler() = default;
    virtual ras_image_s* GetBitmap(int id) = 0;  // stays the handler's; null: none
    virtual void OnSelectionChanged() = 0;
    virtual void OnActivated(int id) = 0;  // by a double click
};

struct kitLabelledBitmap_t {
    int id;
    std::string label;
};

class IKitBitmapSelector {
public:
    virtual ~IKitBitmapSelector() = default;  // closes the work area

    // Into a subframe of a displayed dialog. Larger pictures are scaled down. False without that subframe.
    virtual bool Create(const char* frame, const char* subframe, int bitmapWidth, int bitmapHeight, const char* labelFont) = 0;
    virtual void SetHandler(IKitBitmapSelectorHandler*) = 0;  // not owned; null: nobody is asked or told
    virtual void SetBitmaps(std::vector<kitLabelledBitmap_t>) = 0;
    virtual const std::string& GetWorldName() const = 0;
    virtual const std::string& GetWorkAreaName() const = 0;

    // Cells by their places from 0, in the order in which they were selected.
    virtual const std::vector<int>& GetSelection() const = 0;
    virtual void SetSelection(std::span<const int>) = 0;  // the first cell can't be selected this way
    virtual void SelectAt(const fnk_event_t&) = 0;        // what a popup menu is for: the cell there, unless it is selected already

    // What the dialog kit reports of the work area
    virtual int HandleEvent(const fnk_event_t&) = 0;  // 0 for events that it has no use for, else -1
    virtual void HandleScrollEvent(const fnk_event_t&) = 0;
    virtual void OnScroll(int reason) = 0;  // 1 scroll bar moved, 2 resized
    virtual void OnResize(int reason) = 0;  // 3 resized; others are of no interest
};
std::unique_ptr<IKitBitmapSelector> CreateKitBitmapSelector();

// Events by the name of their work area. 0 when it is no selector's.
bool IsKitBitmapSelectorWorkArea(const char* name);
int KitBitmapSelectorHandleEvent(const fnk_event_t* event, const char* parameter);
int KitBitmapSelectorHandleScroll(const fnk_event_t* event);
void KitBitmapSelectorOnResize(const char* name, int reason);
void KitBitmapSelectorOnScroll(const char* name, int reason);
