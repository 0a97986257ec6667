/*
 * Asks the application of a component about itself and puts the answers into the about dialog. ask
 * turns either of two remote questions into the same set of strings. When neither is answered the
 * strings stay empty, and an open dialog is filled with them all the same.
 */
#include "components/master/developer_about.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "components/master/applications.h"
#include "components/rpc/client_calls.h"

namespace {

struct About_s {
    std::string name, version, date, copyright;
};

// The buffer sizes are deduced from the signature of the question. The result is written only
// after a successful answer, so a failed question leaves it as it was.
template <size_t N, size_t V, size_t D, size_t C>
bool ask(int (*question)(std::array<char, N>&, std::array<char, V>&, std::array<char, D>&, std::array<char, C>&), About_s& about) {
    std::array<char, N> name{};
    std::array<char, V> version{};
    std::array<char, D> date{};
    std::array<char, C> copyright{};
    if (!question(name, version, date, copyright)) return false;
    const auto text = [](std::span<const char> field) { return std::string(component::TextIn(field)); };
    about = {text(name), text(version), text(date), text(copyright)};
    return true;
}

}  // namespace

int jntm_developer_about_info(int component) {
    constexpr char dialog[] = "dia_developer_about_dialog";
    About_s about;
    // The second question is put only when the first one fails, and over a connection made anew.
    if (jntmConnectApplication(component) && !ask(mcmdDeveloperAboutInfo, about) && jntmConnectApplication(component))
        ask(mcmd_developer_about_info, about);
    const bool isOpen = diaSetCurrentDialog(dialog);
    if (isOpen) {
        diaSetTextLabelText(dialog, "txtLblVersion", about.version.c_str());
        diaSetTextLabelText(dialog, "txtLblDate", about.date.c_str());
        diaSetTextLabelText(dialog, "txtLblCopyright", about.copyright.c_str());
    }
    kit_daf_setframetitle(dialog, about.name.c_str());
    return isOpen;
}
