#pragma once

// The records in which applications get the lines of joints.def. The caller puts in the key, which is the first word of the lines that it
// wants. What the items of a line mean is the applications' affair; what a line leaves out is UnsetDouble or empty.

#include "component_client/record.h"

namespace component {

template <size_t N>
struct JointDimensions_s : Record_s<N> {
    static constexpr Text_t key{0, 32};
    static constexpr Double_t numbers{32};
};
using qz_gusset_dim_t = JointDimensions_s<224>;
using qz_diag_dim_t = JointDimensions_s<144>;
using qz_general_dim_t = JointDimensions_s<368>;

template <size_t N>
struct JointBoltPart_s : Record_s<N> {
    static constexpr Text_t key{0, 32};
    static constexpr Double_t selection{32};
};
using qz_angleclip_boltpart_t = JointBoltPart_s<184>;
using qz_brace_boltpart_t = JointBoltPart_s<200>;  // diagonals and gussets
using qz_plate_boltpart_t = JointBoltPart_s<152>;  // end plates and shear plates

struct qz_bolt_height_t : Record_s<88> {
    static constexpr Text_t key{0, 30}, secondKey{30, 34};
    static constexpr Double_t height{64}, diameter{72}, count{80};
};

struct qz_profile_bolt_dim_t : Record_s<96> {
    static constexpr Text_t key{0, 30}, secondKey{30, 34};
    static constexpr Double_t selection{64}, lengths{72};  // three
};

struct qz_prefix_name_t : Record_s<96> {
    static constexpr Text_t key{0, 30}, secondKey{30, 30}, name{60, 20}, prefix{80, 12};
    static constexpr Int_t start{92};
};

}  // namespace component
