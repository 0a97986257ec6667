/*
 * Lets code written for weld seams work on the weld dialog's flat structure. The template's side
 * picks between a member and its twin ending in 2, and a macro writes the setter and getter for
 * the plain properties. Setters ignore the toggles, which suits filling the dialog from a weld;
 * getters obey them, which suits writing the dialog back to one.
 */
#pragma once

// A seam of a weld seen through the values of the weld dialog. What is asked is the dialog's value where its toggle is on, else the seam's;
// what is set goes to the dialog's values.

#include "corpa/objects/co_weld.h"
#include "dialogs/parts/weld_attributes.h"
#include "fundora/text.h"

template <int side>
class WeldDialogSeamProperties_c : public coWeldSeam_i {
public:
    // The seam may be null as long as just the setters are used. A getter whose toggle is off goes
    // to the seam and needs a real one.
    WeldDialogSeamProperties_c(std::shared_ptr<coWeldSeam_i> seam, welding_attr_t& values) : seam(std::move(seam)), values(values) {}

// Pastes names together: w_Type on side 2 becomes w_Type2 with the toggle w_Type2_enable. A new
// property therefore needs four members in welding_attr_t. The setter answers the object itself,
// so that calls can be chained.
#define SEAM_PROPERTY(type, name, member)                                                                                  \
    coWeldSeam_i& Set##name(type value) override { return (side == 1 ? values.member : values.member##2) = value, *this; } \
    type Get##name() override {                                                                                            \
        if (side == 1) return values.member##_enable ? values.member : seam->Get##name();                                  \
        return values.member##2_enable ? values.member##2 : seam->Get##name();                                             \
    }
    SEAM_PROPERTY(int, Type, w_Type)
    SEAM_PROPERTY(int, Contour, w_Contour)
    SEAM_PROPERTY(int, Finish, w_Finish)
    SEAM_PROPERTY(int, Increments, w_Increments)
    SEAM_PROPERTY(double, Size, w_Size)
    SEAM_PROPERTY(double, Angle, w_Angle)
    SEAM_PROPERTY(double, Length, w_Length)
    SEAM_PROPERTY(double, Pitch, w_Pitch)
    SEAM_PROPERTY(double, RootOpening, w_RootOpening)
    SEAM_PROPERTY(double, RootFace, w_RootFace)
    SEAM_PROPERTY(double, EffectiveThroat, w_EffectiveThroat)
#undef SEAM_PROPERTY

    int GetIntegerSize() override { return int(GetSize()); }
    // Text too long for the 21 bytes of the dialog's prefix does not fit whole, unlike in the seam
    // itself.
    coWeldSeam_i& SetSizePrefix(std::string text) override {
        tools::CopyUtf8(Prefix(), text);
        return *this;
    }
    std::string GetSizePrefix() override {
        return (side == 1 ? values.SizePrefix_enable : values.SizePrefix2_enable) ? Prefix().data() : seam->GetSizePrefix();
    }

    // The dialog has nothing of these.
    int GetSide() override { return side; }
    // These have no toggle and always come from the seam, so they need one that isn't null.
    std::string GetSeamValueA() override { return seam->GetSeamValueA(); }
    std::vector<WeldCrossSection_s> GetSeamValueB() override { return seam->GetSeamValueB(); }
    // The setters from here on drop their value, so a caller may set them without changing the
    // dialog or the seam.
    coWeldSeam_i& SetSide(int) override { return *this; }
    coWeldSeam_i& SetSeamValueA(std::string) override { return *this; }
    coWeldSeam_i& SetSeamValueB(std::vector<WeldCrossSection_s>) override { return *this; }
    coWeldSeam_i& SetSeamValueC(int) override { return *this; }

private:
    // The span carries the array's size along, which a bare pointer would lose before the copy.
    std::span<char> Prefix() { return side == 1 ? values.SizePrefix : values.SizePrefix2; }

    std::shared_ptr<coWeldSeam_i> seam;
    // Only referred to, so the values must live longer than this object; the seam is shared and
    // kept alive.
    welding_attr_t& values;
};

using WeldDialogAboveSeamProperties_c = WeldDialogSeamProperties_c<1>;
using WeldDialogBelowSeamProperties_c = WeldDialogSeamProperties_c<2>;
