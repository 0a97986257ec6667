#pragma once

// A beam that shows the profile under edit, beside the model and in a view of its own. It is none of the user's work: not undone,
// and not there when the model is opened again.

#include <string>

class EditedPreview_c {
public:
    explicit EditedPreview_c(const std::string& profile);
    ~EditedPreview_c();
    EditedPreview_c(const EditedPreview_c&) = delete;
    EditedPreview_c& operator=(const EditedPreview_c&) = delete;

    bool IsShown() const { return part != 0; }
    void Renew(const std::string& profile);  // it has changed, or has another name
    void Highlight(double place);            // 0 start to 1 end; in place of the last one
    static int View();                       // 0: none
    static void RemoveSaved();               // when a model is opened that was saved, also automatically, during the edit

private:
    void Insert(const std::string& profile);
    void Remove();
    void RemoveHighlight();

    int part = 0, highlight = 0;
};
