#pragma once

namespace model::objects {

// Who copies a beam by hand wants it connected at its ends, where something stands for that, though he hasn't selected its connections. A
// program may have others in mind.
class CopyingByHand_c {
public:
    CopyingByHand_c();
    ~CopyingByHand_c();
    CopyingByHand_c(const CopyingByHand_c&) = delete;
    CopyingByHand_c& operator=(const CopyingByHand_c&) = delete;
};

}  // namespace model::objects
