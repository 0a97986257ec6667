/*
 * Lets an application show texts, write to the log, highlight objects and choose or read colours,
 * each through a small command that RPC reaches by its registered name. The three commands that
 * display a message by key first hand its text to jointStatusSetReason and then show it if
 * jointStatusIsTold agrees, so the reason is kept even when nothing appears. The commands that
 * fill a text or a name write into the caller's span and tell by their result whether there was
 * something to give.
 */
#include "components/commands/user_messages.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/messages/report_display.h"
#include "base/plugins/refusals.h"
#include "components/inp/attribute_lines.h"
#include "components/rpc/command.h"
#include "fundora/log.h"
#include "misc/objects/component_status.h"
#include "reports/inquiry/inquiry_dialog.h"
#include "view/dgl/view_colors.h"
#include "view/drawers/colour_by.h"
#include "view/drawers/object_colours.h"
#include "view/libio/draw_views.h"
#include "view/libio/highlight.h"

using namespace component;

namespace {

// Colours 0 to 7 stay, 8 to 14 become 58 to 64, and an index outside 0 to 14 gives 0.
int ucmd_highlight_colour(int index) { return index < 0 || index > 14 ? 0 : index < 8 ? index : index + 50; }

// An application may tell a sentence of its own in place of a key.
std::string textOrSentence(const char* group, const std::string& key) {
    // A space marks a sentence. "Plate too thin" comes back as itself when it has no translation,
    // while "plate_thin" is looked up as a key.
    return key.find(' ') == key.npos ? msgGetText(group, key) : msgGetTextOrDefault(group, key, key);
}

}  // namespace

int ucmd_display_message_by_text(const char* group, const char* key, int mode) {
    const std::string text = textOrSentence(group, key);
    jointStatusSetReason(text);
    if (!jointStatusIsTold()) return 1;
    // The mode applies to a text that has a translation; an application's own sentence is shown
    // raw. The casts to void give both branches one type.
    msgLookupTranslation(group, key) ? void(msgShowByMode(group, key, mode)) : void(msgShowInfoRaw(text));
    return 1;
}

int ucmd_display_message_with_value(const char* group, const char* key, const char* value) {
    std::string text = textOrSentence(group, key);
    size_t position = 0;
    // The value is put in before the reason is stored, so the status and the display carry the
    // same finished text.
    msgPutArgument(text, position, value);
    jointStatusSetReason(text);
    if (jointStatusIsTold()) msgShowInfoRaw(text);
    return 1;
}

int ucmd_xc_display_message(int mode, const char* group, const char* key) {
    jointStatusSetReason(msgGetText(group, key));
    // A mode other than 1 or 2 is shown as plain information.
    if (jointStatusIsTold()) msgShowByMode(group, key, mode == 1 ? msgPrompt : mode == 2 ? msgPromptAndBell : msgInfo);
    return 1;
}

int ucmdDisplayMessageWithSubtext(int kind, const char* group, const char* key, const char* text1, const char* text2, const char* text3,
                                  const char* text4) {
    constexpr const char* targets[] = {"main_message_text", "main_error_text", "ConnectionMessage"};
    // The kind is an index into targets and must be checked before use. Group and key are read at
    // their first character, so they may be empty but not null.
    if (kind < 0 || kind > 2 || !*group || !*key) return 0;
    const char* texts[] = {text1, text2, text3, text4};
    int count = 0;
    // Empty texts become null, and count holds how many were filled. It does not tell which ones,
    // so they must be filled without gaps.
    for (const char*& text : texts) *text ? void(++count) : void(text = nullptr);
    gr_display_the_warning(targets[kind], group, 1, &key, count, texts, msgMessage);
    return 1;
}

int ucmdGetTranslatedMessageByName(const char* group, const char* key, std::span<char> text) {
    // The span is filled whether or not a translation exists; the result alone tells the two cases
    // apart.
    PutText(text, msgGetText(group, key));
    return msgLookupTranslation(group, key) != nullptr;
}

int ucmdGetTranslatedMessageByNumber(const char* group, int number, std::span<char> text) {
    // Number 12 becomes "joint_msg_12" in the group "joint" and "msg_no_12" in the others.
    const std::string key = (std::string_view(group) == "joint" ? "joint_msg_" : "msg_no_") + std::to_string(number);
    return ucmdGetTranslatedMessageByName(group, key.c_str(), text);
}

int ucmd_add_info_text(const char* line) { return io_append_inquire_text(line); }

int ucmdGetRefusal(std::span<char> text) {
    // Without a refusal the text is made empty and the answer is 0.
    PutText(text, dotLastRefusal());
    return !dotLastRefusal().empty();
}

int ucmdPrintToLog(const char* text) {
    // An empty text writes no line but still counts as done.
    if (*text) logText(1, text);
    return 1;
}

int ucmdDisplayReport(const char* file) { return *file && qzShowReportInListDialog(file); }

int ucmdHighlightObjects(const qz_list_t& list, int colour) {
    return io_highlight_objects(list.Items(), true, ucmd_highlight_colour(colour));
}
int ucmdUnHighlightObjects(const qz_list_t& list) { return io_highlight_objects(list.Items(), false, 0); }

int ucmdGetAttributeName(int index, std::span<char> name) {
    const std::vector<std::string>& names = inp_user_attribute_names();
    if (index < 0 || index >= std::ssize(names)) return 0;
    PutText(name, names[index]);
    return 1;
}

int ucmdSetPresentationColor(int mode, const char* attribute, const char* value) {
    // An attribute that is not among the user attributes falls through to the last branch, as an
    // unknown mode does: it answers 0 and the model is not redrawn.
    if (mode == 0)
        drSetColorByClass();
    else if (mode == 1 && std::ranges::count(inp_user_attribute_names(), attribute))
        drSetColorByUserAttribute(attribute, value);
    else if (mode == 2)
        drSetColorModeCBLT();
    else
        return 0;
    io_redraw_model();
    return 1;
}

int ucmdGetObjectPresentation(int id, int objectClass, int& colour, int& transparency) {
    const drObjectColour_t look = drGetObjectColour(id, objectClass);
    colour = look.colour;
    transparency = look.transparency;
    return 1;
}

int ucmdGetRGBByColor(int colour, int& red, int& green, int& blue, int& transparency) {
    const glColour_t shares = dglGetPaletteColour(colour);
    red = shares.red;
    green = shares.green;
    blue = shares.blue;
    // Palette colours are reported as opaque, which is 10 on this scale.
    transparency = 10;
    return 1;
}

RPC_COMMAND(ucmd_display_message_by_text);
RPC_COMMAND(ucmd_display_message_with_value);
RPC_COMMAND(ucmd_xc_display_message);
RPC_COMMAND(ucmdDisplayMessageWithSubtext);
RPC_COMMAND(ucmdGetTranslatedMessageByName);
RPC_COMMAND(ucmdGetTranslatedMessageByNumber);
RPC_COMMAND(ucmd_add_info_text);
RPC_COMMAND_AS(ucmd_get_refusal, ucmdGetRefusal);
RPC_COMMAND(ucmdPrintToLog);
RPC_COMMAND(ucmdDisplayReport);
RPC_COMMAND(ucmdHighlightObjects);
RPC_COMMAND(ucmdUnHighlightObjects);
RPC_COMMAND(ucmdGetAttributeName);
RPC_COMMAND(ucmdSetPresentationColor);
RPC_COMMAND(ucmdGetObjectPresentation);
RPC_COMMAND(ucmdGetRGBByColor);
