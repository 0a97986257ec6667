#pragma once

namespace model {

// What is written while one of these lives is not worth a question about saving: a model without unsaved changes has none afterwards.
class NoUnsavedChangesScope_c {
public:
    NoUnsavedChangesScope_c();
    ~NoUnsavedChangesScope_c();
    NoUnsavedChangesScope_c(const NoUnsavedChangesScope_c&) = delete;
    NoUnsavedChangesScope_c& operator=(const NoUnsavedChangesScope_c&) = delete;

private:
    bool wasSaved;
};

}  // namespace model
