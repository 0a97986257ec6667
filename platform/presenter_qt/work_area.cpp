/*
 * Shows the picture of one work area with its scroll bars and passes the user's input on to the
 * kit. Update marks the canvas as stale, and the next paint event fetches the new picture, unless
 * a size is still on its way or a job is running. Mouse, keys, scrolling and sizes go the other
 * way, as jobs handed to Send, SendLatest or Report. These jobs carry copies of what they need,
 * since the event, or the widget, may be gone when they run.
 */
#include "presenter_qt/work_area.h"

#include <utility>

#include "fenestra/gestures.h"
#include "fenestra/inside/workarea_state.h"
#include "presenter_qt/view_cursors.h"

namespace presenter {

class WorkArea_c::Canvas_c : public QWidget {
public:
    explicit Canvas_c(const Object_s& object) : area(object.id), name(object.Name()) {
        // Qt does not clear the background then, so paintEvent has to cover the whole canvas
        // itself.
        setAttribute(Qt::WA_OpaquePaintEvent);
        setMouseTracking(true);
        setFocusPolicy(Qt::StrongFocus);
        setContextMenuPolicy(Qt::PreventContextMenu);
        setMinimumSize(40, 40);
    }

    void Invalidate() {
        isStale = true;
        update();
    }

    void ReportSize() {  // as it is by then: the steps between count for nothing
        // Counted before the job is handed over, so that paintEvent keeps the old picture
        // meanwhile. After three quick steps the count is 3, and only the last job brings it back
        // to 0.
        ++sizesOnTheirWay;
        Report([self = QPointer(this)] {
            if (!self) return;
            --self->sizesOnTheirWay;
            self->update();
            const QSize size = self->size() * self->devicePixelRatioF();
            drive::ResizeArea(self->area, size.width(), size.height());
        });
    }

private:
    using Input_s = drive::PointerInput_s;

    void paintEvent(QPaintEvent*) override {
        // The old picture will do in the middle of a job, and until the kit has heard of a new size.
        if (isStale && !sizesOnTheirWay && !FindDialog(progressFrame)) Render();
        QPainter painter(this);
        // In Qt's units, like width() and height(), not in pixels of the device. Where the canvas
        // has outgrown an old picture, or there is none, the dark ground shows.
        const QSize covered = picture.isNull() ? QSize(0, 0) : picture.deviceIndependentSize().toSize();
        if (covered.width() < width() || covered.height() < height()) painter.fillRect(rect(), palette().dark());
        painter.drawImage(0, 0, picture);
        if (isRefused)
            painter.drawText(rect(), Qt::AlignCenter,
                             "This view cannot be drawn. Is OpenGL installed?\nViews with the settings \"plan\" do without it.");
    }

    void Render() {
        // Cleared before the attempt, so a view that fails is not tried again at each paint but
        // only after the next Invalidate.
        isStale = false;
        const auto [width, height, pixelBytes] = FormOfPicture(area);
        // The image only borrows the memory of pixels, which resize may move, so it has to go
        // first.
        picture = {};
        pixels.resize(static_cast<size_t>(width) * height * pixelBytes);
        const bool isPainted = !pixels.empty() && PaintPicture(area, pixels.data());
        // An area of no size is not a refusal and gets no message.
        isRefused = !isPainted && !pixels.empty() && pixelBytes == 3;  // those of the rendering kit
        if (!isPainted) return;
        // The length of a line is given because QImage would otherwise expect lines padded to 4
        // bytes: 101 pixels of 3 bytes are 303 here, not 304.
        picture = QImage(pixels.data(), width, height, width * pixelBytes, pixelBytes == 3 ? QImage::Format_RGB888 : QImage::Format_RGB32);
        picture.setDevicePixelRatio(devicePixelRatioF());
    }

    void resizeEvent(QResizeEvent*) override { ReportSize(); }

    void Tell(Input_s::Kind_e kind, const QSinglePointEvent& event, int delta = 0) {
        last = (event.position() * devicePixelRatioF()).toPoint();
        const Qt::MouseButton button = event.button();
        const int number = button == Qt::LeftButton ? 1 : button == Qt::MiddleButton ? 2 : button == Qt::RightButton ? 3 : 0;
        // Moves and wheel turns have no button and pass with 0; presses and releases of further
        // buttons end here, though last is already set.
        if (!number && (kind == Input_s::Press || kind == Input_s::Release)) return;
        const auto input = [name = name, told = Input_s{kind, last.x(), last.y(), number, KitKeys(event.modifiers()), delta},
                            time = std::chrono::milliseconds(event.timestamp())] {
            // The time is that of the event itself, as the job may run later.
            if (told.kind == Input_s::Press) drive::TimeNextPress(time);
            drive::Pointer(name, told);
        };
        // A newer move may replace a waiting one, but presses, releases and wheel turns must all
        // arrive.
        kind == Input_s::Move ? SendLatest(this, input) : Send(input);
    }

    // One move begins a drag, and only those after it do something. Merged into one they would do nothing, so the first is told apart.
    void TellBeginningOfDrag(const QMouseEvent& event) {
        // In pixels of the device. After a press at (100, 100), a move to (130, 140) is 50 long;
        // cut to 16 it is told as (110, 113), and mouseMoveEvent then tells the full one.
        constexpr double beyondAClick = 16;
        QLineF way(*pressed, event.position() * devicePixelRatioF());
        if (way.length() < beyondAClick) return;
        // Once for each press; later moves of the drag go the usual way.
        pressed.reset();
        way.setLength(beyondAClick);
        const QPoint at = way.p2().toPoint();
        Send([name = name, told = Input_s{Input_s::Move, at.x(), at.y(), 0, KitKeys(event.modifiers())}] { drive::Pointer(name, told); });
    }

    void mouseMoveEvent(QMouseEvent* event) override {
        if (pressed && event->buttons()) TellBeginningOfDrag(*event);
        Tell(Input_s::Move, *event);
    }
    void mousePressEvent(QMouseEvent* event) override {  // the kit finds the double clicks
        Tell(Input_s::Press, *event);
        // Tell has just set last to the place of this press, so it has to come first.
        pressed = last;
    }
    void mouseReleaseEvent(QMouseEvent* event) override { Tell(Input_s::Release, *event); }
    void wheelEvent(QWheelEvent* event) override { Tell(Input_s::Wheel, *event, event->angleDelta().y()); }
    void leaveEvent(QEvent*) override {
        // A leave event has no position, so the last known one is told.
        Send([name = name, at = last] { drive::Pointer(name, {Input_s::Leave, at.x(), at.y()}); });
    }
    void keyPressEvent(QKeyEvent* event) override { SendKey(*event); }
    void keyReleaseEvent(QKeyEvent* event) override { SendKey(*event); }
    bool focusNextPrevChild(bool) override { return false; }  // Tab is a key of the kit's, as all others

    const int area;
    const std::string name;
    std::vector<uchar> pixels;
    QImage picture;
    QPoint last;
    std::optional<QPoint> pressed;
    int sizesOnTheirWay = 0;
    bool isStale = true, isRefused = false;
};

WorkArea_c::WorkArea_c(const Object_s& object) : area(object.id), canvas(new Canvas_c(object)) {
    auto* grid = new QGridLayout(this);
    grid->setContentsMargins({});
    grid->setSpacing(0);
    grid->addWidget(canvas, 0, 0);
    for (const bool isVertical : {false, true}) {
        QScrollBar* bar = bars[isVertical] = new QScrollBar(isVertical ? Qt::Vertical : Qt::Horizontal);
        // The horizontal bar goes to row 1, column 0, the vertical one to row 0, column 1.
        grid->addWidget(bar, !isVertical, isVertical);
        bar->hide();
        On(bar, &QScrollBar::valueChanged,
           [=, area = area](int position) { SendLatest(bar, [=] { drive::ScrollArea(area, isVertical, position); }); });
    }
    setFocusProxy(canvas);
}

void WorkArea_c::ReportSize() { canvas->ReportSize(); }

void WorkArea_c::Update(const Changes_s& changes) {
    const Object_s* object = FindObject(area);
    if (!object) return;
    if (changes.pictures.contains(area)) canvas->Invalidate();

    // The new kind is stored while the old one is compared, so the cursor is set only when it
    // changes.
    if (const int kind = object->Number("CURSOR"); std::exchange(cursorKind, kind) != kind) canvas->setCursor(ViewCursor(kind));

    const WorkArea_s* state = object->Is("workarea") ? DisplayedWorkArea(object->Name()) : nullptr;
    if (!state || !object->Find("SCROLLBARS")) return;
    for (const bool isVertical : {false, true}) {
        const ScrollBar_s& values = isVertical ? state->vertical : state->horizontal;
        QScrollBar* bar = bars[isVertical];
        // Without this, setting the values would send the kit's own position back to it as if the
        // user had scrolled.
        const QSignalBlocker quiet(bar);
        // With a range of 1000 and a page of 200 the bar ends at 800 and steps by 20. The range
        // comes before the value, which Qt would clamp to the old one.
        bar->setRange(0, std::max(values.range - values.page, 0));
        bar->setPageStep(values.page);
        bar->setSingleStep(std::max(values.page / 10, 1));
        bar->setValue(values.position);
        bar->setVisible(values.range > values.page);
    }
}

}  // namespace presenter
