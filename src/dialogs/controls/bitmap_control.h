#pragma once

// A list of pictures with labels in a subframe of a displayed dialog. Pictures go by name: a path, or else the first found in the resource
// libraries, the folders and the current folder.

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "base/kit/bitmap_selector.h"

class diaCommonBitmapControl_ci : public IKitBitmapSelectorHandler {
public:
    class CommonBitmapControlHandler_c {
    public:
        virtual ~CommonBitmapControlHandler_c() = default;
        virtual void OnSelectionChanged() = 0;
        virtual void OnActivated(int index) = 0;
    };

    diaCommonBitmapControl_ci(const char* frame, const char* subframe, int bitmapWidth, int bitmapHeight, const char* labelFont,
                              CommonBitmapControlHandler_c* handler);  // not owned; may be null

    bool AddResourceLibrary(const std::string& library);
    bool AddBitmapFolder(const std::string& folder);
    bool SetMissingBitmapName(const std::string& name) {
        missingName = name;
        missing.reset();
        return true;
    }                                                                                          // shown for those that can't be found
    bool SetBitmaps(std::span<const std::string> names, std::span<const std::string> labels);  // false unless each has a label

    bool GetSelection(std::vector<int>& indices) const;  // appends
    bool Select(int index);
    const std::string& GetSelectorObjectName() const { return selector->GetWorkAreaName(); }  // to attach a popup menu to

    ras_image_s* GetBitmap(int index) override;
    void OnSelectionChanged() override;
    void OnActivated(int index) override;

private:
    using Bitmap_t = std::shared_ptr<ras_image_s>;
    Bitmap_t Load(const std::string& name) const;

    CommonBitmapControlHandler_c* handler;
    std::vector<std::string> libraries, folders;
    std::string missingName = "missing_bitmap";
    std::vector<std::pair<std::string, std::optional<Bitmap_t>>> bitmaps;  // loaded when they are shown
    Bitmap_t missing;
    std::unique_ptr<IKitBitmapSelector> selector = CreateKitBitmapSelector();  // ends before its pictures
};

// A field of one colour in a black frame, known to the kit by this name from now on.
void diaCreateColourSwatchBitmap(int red, int green, int blue, int width, int height, const char* name);
