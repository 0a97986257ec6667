#pragma once

// Shortened views of the open drawing show all for a while: for whoever takes sizes from what is drawn.

#include <memory>
#include <set>

namespace drawings {

class Attempt_c;

class WholeViews_c {
public:
    WholeViews_c();
    ~WholeViews_c();
    WholeViews_c(const WholeViews_c&) = delete;
    WholeViews_c& operator=(const WholeViews_c&) = delete;
    const std::set<int>& Shortened() const { return shortened; }  // before, and afterwards again

private:
    std::unique_ptr<Attempt_c> attempt;
    std::set<int> shortened;
};

}  // namespace drawings
