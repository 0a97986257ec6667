#pragma once

// A drawing that is made anew has the properties that it had, whatever the application gives to new ones by now.

#include <memory>

namespace drawings {

class DrawingDb_c;

class MadeAnew_c {  // for what DrawingCreation_i::CreateDrawing makes in its scope
public:
    explicit MadeAnew_c(int drawing);  // one that can't be read has nothing to give
    ~MadeAnew_c();
    MadeAnew_c(const MadeAnew_c&) = delete;
    MadeAnew_c& operator=(const MadeAnew_c&) = delete;

private:
    std::unique_ptr<DrawingDb_c> stored;  // none: it is open, or can't be read
};

}  // namespace drawings
