#pragma once

#include <string>
#include <string_view>

#include "fenestra/inside/tree.h"

// Which dialog, frame and field the functions without such an argument mean.

namespace fenestra {

Object_s* CurrentFrame();        // null when there is none
Object_s* CurrentDialogFrame();  // the frame of the current dialog
Object_s* CurrentDialog();
void MakeCurrentFrame(std::string_view frame);
void MakeCurrentDialog(const Object_s& frame);
void AddressDialog(const Object_s& frame);  // for the field functions only: the user stays in the frame he is in
void ForgetDialog(int frame);               // it goes

bool IsManaged(const Object_s& field, const Object_s& dialog);  // neither it nor what it stands in is left out of the dialog
Object_s* FieldOf(Object_s& dialog, std::string_view name);     // any named object of the dialog that is managed
Object_s* FindField(const char* name);                          // of the current dialog
Object_s* DialogOf(const Object_s& field);                      // the displayed dialog that it stands in, or null

class FieldScope {  // the field whose callback runs
public:
    explicit FieldScope(int field) : previous(running) { running = field; }
    ~FieldScope() { running = previous; }
    static int Running() { return running; }

private:
    static int running;
    int previous;
};

class DialogScope {  // another current dialog for a while
public:
    explicit DialogScope(const Object_s* frame);
    ~DialogScope();

private:
    int previous;
};

intptr_t RunDialogCallback(const std::string& frame, const Object_s& dialog, std::string_view attribute);

}  // namespace fenestra
