#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>

namespace os {

// Keys that are down, as the dialog kit was told. 16, 17, 18 (Shift, Ctrl, Alt) and their left twins 160, 162, 164 go together.
void SetKeyState(int virtualKey, bool down);
bool GetKeyState(int virtualKey);

struct ControllerState_s {
    std::array<int, 6> axes{};  // X Y Z Rx Ry Rz, -1000 to 1000
    std::array<bool, 128> buttons{};
};

class Controller_c {  // a 3-D mouse or game controller
public:
    static std::optional<Controller_c> Open();  // the first one; nullopt without a device or permission, which is the usual case
    ~Controller_c();
    Controller_c(Controller_c&&) noexcept;
    Controller_c& operator=(Controller_c&&) noexcept;

    bool Poll(ControllerState_s&);  // false when the device is gone
    bool HasAxis(int axis) const;   // its place in the state

private:
    struct Device_s;
    explicit Controller_c(std::unique_ptr<Device_s>);
    std::unique_ptr<Device_s> device;
};

}  // namespace os
