#pragma once

// Joins a window of the dialog kit and a view of the rendering kit: the frame's event handler for one, the view's screen for the other.
// Any event may end in the deletion of the view and of this handler.

#include <memory>

#include "fenestra/screen.h"
#include "fenestra/workareas.h"
#include "lumora/views.h"

class CDxViewControlHandlerFenestra final : public IDawEventHandler, public fenestra::PictureSource_i, public IDxViewInterfaceScreen {
public:
    ~CDxViewControlHandlerFenestra() override;

    int Attach(CDawExternalFrame&, int context, int view);
    void TakeEvents();  // of the frame, with its timer
    void ForgetFrame() { frame = nullptr; }

    void OnCreate() override;
    void OnDestroy() override;
    void OnPaint() override;
    bool OnRender(int width, int height, unsigned char* rgb) override;
    void OnTimer() override;
    void OnSize(int width, int height) override;
    void OnMove() override;
    void OnClose() override;
    void OnKillFocus() override;
    void OnMouseMove(int flags, int x, int y) override;
    void OnButtonDown(int button, int flags, int x, int y) override;
    void OnButtonUp(int button, int flags, int x, int y) override;
    void OnDoubleClick(int button, int flags, int x, int y) override;
    void OnWheel(int flags, int delta, int x, int y) override;
    void OnKeyUp(int key) override;
    void OnKeyDown(int key) override;

    int Version() override { return 1; }
    void* GetDrawingContext() override { return nullptr; }  // pixels go through dzx_viewgetpicture
    void ReleaseDrawingContext(void*) override {}
    void* GetWindow() override;
    int Create(bool partial) override;
    int Show() override;
    int InvalidateAll(const char* reason) override;
    int InvalidateRectangle(const DxRectangle_s&) override;
    int ValidateRectangle(const DxRectangle_s&) override;
    int SetCursor(int kind) override;
    int PaintNow() override;

private:
    IDxViewEventHandler* events() const;
    DxRectangle_s clientRectangle() const;
    template <class Event>
    void passPointerEvent(Event&&);

    CDawExternalFrame* frame = nullptr;  // null again when its window is gone
    int context = 0, view = 0;
    int cursor = 6;
    bool isCreated = false, isShown = false, paintsParts = false;
    bool isPaintPending = false, isInteraction = false;
    int pointerEvents = 0, partialInvalidations = 0;  // since the last paint
    const std::shared_ptr<bool> life = std::make_shared<bool>();
};

// Without a sub-frame name the frame is a work area. 0 or 1.
int dzx_attachviewhandler(CDxViewControlHandlerFenestra*, int context, int view, const char* frame, const char* subFrame);
