/*
 * Asks the user through modal Qt dialogs and turns the answers into the kit's terms. AskQuestion
 * gives the number of a button, AskFile a path, and AskChoice hands colours, fonts and printers to
 * one of three helpers with the same signature. These write the choice into the request only when
 * the user accepts; the custom colours are the exception.
 */
#include "presenter_qt/questions.h"

#include "presenter_qt/menus.h"

namespace presenter {
namespace {

QStringList NameFilters(const std::string& filter) {  // "text|pattern;pattern|…||"
    const QStringList parts = Q(filter).split('|', Qt::SkipEmptyParts);
    QStringList filters;
    // Texts and patterns alternate. "Text (*.txt)|*.txt;*.log||" becomes "Text (*.txt *.log)": the
    // part from " (" on is cut so that the patterns don't stand there twice. A last text without
    // patterns serves as its own.
    for (int i = 0; i < parts.size(); i += 2) {
        QString patterns = parts[i + 1 < parts.size() ? i + 1 : i];
        filters += parts[i].section(" (", 0, 0) + " (" + patterns.replace(';', ' ').replace("*.*", "*") + ')';
    }
    return filters;
}

bool AskColour(ChooserRequest_s& request, QWidget* parent) {
    // Qt has blue lowest, so the outer bytes change places: 0x0000FF becomes 0xFF0000. The same
    // swap leads back and drops Qt's alpha byte.
    const auto swapped = [](uint32_t colour) {
        return (colour & 0xFF) << 16 | (colour & 0xFF00) | (colour >> 16 & 0xFF);
    };  // red is lowest
    for (int i = 0; request.custom && i < 16; ++i) QColorDialog::setCustomColor(i, swapped(request.custom[i]));
    const QColor colour = QColorDialog::getColor({request.red, request.green, request.blue}, parent);
    // Read back even after Cancel, so colours that the user has put together aren't lost.
    for (int i = 0; request.custom && i < 16; ++i) request.custom[i] = swapped(QColorDialog::customColor(i).rgb());
    if (colour.isValid()) colour.getRgb(&request.red, &request.green, &request.blue);
    return colour.isValid();
}

bool AskFont(ChooserRequest_s& request, QWidget* parent) {
    bool isChosen = false;
    // -1 leaves the size or the weight to Qt's default.
    const QFont old(Q(request.face), request.points > 0 ? request.points : -1, request.weight > 0 ? request.weight : -1, request.italic);
    const QFont font = QFontDialog::getFont(&isChosen, old, parent);
    if (isChosen) {
        request.face = font.family().toStdString();
        request.weight = font.weight();
        request.italic = font.italic();
    }
    return isChosen;
}

bool AskPrinter(ChooserRequest_s& request, QWidget* parent) {
    QStringList printers;
    for (const std::string& printer : PrinterNames()) printers += Q(printer);
    bool isChosen = false;
    const QString printer = QInputDialog::getItem(parent, Q(ShownLabel("albl_Printer")), Q(ShownLabel("albl_Printer")), printers,
                                                  printers.indexOf(Q(request.printer)), false, &isChosen);
    if (!isChosen || printer.isEmpty()) return false;
    // Settings belong to one printer, so another choice clears them and the same one keeps them.
    if (printer != Q(request.printer)) {
        request.printer = printer.toStdString();
        request.settings.clear();
    }
    return true;
}

}  // namespace

int AskQuestion(const Question_s& question, QWidget* parent) {
    QMessageBox box(parent);
    box.setWindowTitle(Q(ShownLabel(question.title)));
    box.setTextFormat(Qt::PlainText);
    box.setText(Q(question.message));
    const QIcon named = IconNamed(question.bitmap);
    // If the named icon doesn't exist, more than one button makes it a question, otherwise a
    // message.
    box.setIconPixmap((!named.isNull() ? named : IconNamed(question.buttons.size() > 1 ? "win_question" : "win_message")).pixmap(40, 40));
    QList<QAbstractButton*> buttons;
    for (const std::string& text : question.buttons) buttons += box.addButton(Q(text), QMessageBox::ActionRole);  // in the given order
    AddMnemonics(buttons);
    if (!buttons.empty()) {
        box.setDefaultButton(static_cast<QPushButton*>(buttons[0]));
        QPushButton* closed = box.addButton("", QMessageBox::RejectRole);  // for Esc and the close box, which are no answer
        closed->hide();
        box.setEscapeButton(closed);
    }
    if (!question.check.empty()) {
        box.setCheckBox(new QCheckBox(Q(question.check)));
        box.checkBox()->setChecked(question.checked && *question.checked);
    }
    box.exec();
    if (box.checkBox() && question.checked) *question.checked = box.checkBox()->isChecked();
    // Buttons count from 1. The hidden one isn't in the list, so indexOf gives -1 and Esc answers
    // 0.
    return static_cast<int>(buttons.indexOf(box.clickedButton())) + 1;
}

std::string AskFile(const FileRequest_s& request, QWidget* parent) {
    const QString title = Q(ShownLabel(request.title)), folder = Q(request.folder).replace('\\', '/');
    if (request.kind == FileRequest_s::Folder) return QFileDialog::getExistingDirectory(parent, title, folder).toStdString();
    QFileDialog box(parent, title, folder);
    box.setOption(QFileDialog::DontUseNativeDialog);  // those either open or save; the kit doesn't tell which it is
    box.setLabelText(QFileDialog::Accept, Q(ShownLabel("albl__OK")));
    box.setNameFilters(NameFilters(request.filter));
    // "*.txt" leaves "txt"; "*.*" leaves nothing, and then no suffix is added.
    box.setDefaultSuffix(Q(request.extension).section('.', -1).remove('*'));
    // An empty string stands for Cancel.
    return box.exec() && !box.selectedFiles().empty() ? box.selectedFiles()[0].toStdString() : "";
}

bool AskChoice(ChooserRequest_s& request, QWidget* parent) {
    return (request.kind == ChooserRequest_s::Colour ? AskColour
            : request.kind == ChooserRequest_s::Font ? AskFont
                                                     : AskPrinter)(request, parent);
}

}  // namespace presenter
