/*
 * Keeps a table of pressed keys, and reads a 3-D mouse or game controller from the Linux event
 * devices. Open picks the first suitable device, or replays states from a file when an environment
 * variable names one. Poll drains the waiting events into a state held by the device and hands out
 * a copy, so axes and buttons keep their last value between events. The kernel numbers the
 * absolute and the relative axes X to Rz alike from 0 to 5, and these codes index the state
 * directly.
 */
#include "os/input.h"

#include <fcntl.h>
#include <linux/input.h>
#include <sys/ioctl.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <vector>

namespace {

std::array<bool, 256> keys;

constexpr std::array<int, 3> pairedKeys = {16, 17, 18};  // their left twins stand 144 further on

template <size_t bits>
struct Bits_s {  // as the kernel tells which keys and axes a device has
    // The extra word makes the highest bit number itself a valid index: with 64-bit words, KEY_MAX
    // is 767 and 767 / 64 + 1 = 12 words hold bits 0 to 767.
    std::array<unsigned long, bits / (8 * sizeof(long)) + 1> words{};
    bool operator[](unsigned bit) const { return words[bit / (8 * sizeof(long))] >> bit % (8 * sizeof(long)) & 1; }
};

// A 3-D mouse tells six axes, a game controller has buttons of its own kind.
bool isController(int descriptor) {
    Bits_s<ABS_MAX> absolute;
    Bits_s<REL_MAX> relative;
    Bits_s<KEY_MAX> buttons;
    // The bits start at zero, so a query that fails counts as a device without those axes or
    // buttons.
    ioctl(descriptor, EVIOCGBIT(EV_ABS, sizeof absolute.words), absolute.words.data());
    ioctl(descriptor, EVIOCGBIT(EV_REL, sizeof relative.words), relative.words.data());
    ioctl(descriptor, EVIOCGBIT(EV_KEY, sizeof buttons.words), buttons.words.data());
    return (absolute[ABS_RX] && absolute[ABS_RY] && absolute[ABS_RZ]) || (relative[REL_RX] && relative[REL_RY] && relative[REL_RZ]) ||
           (absolute[ABS_X] && (buttons[BTN_JOYSTICK] || buttons[BTN_GAMEPAD]));
}

}  // namespace

void os::SetKeyState(int virtualKey, bool down) {
    // The codes index a table of 256, so others are ignored here and read as not pressed in
    // GetKeyState.
    if (virtualKey < 0 || virtualKey >= 256) return;
    keys[virtualKey] = down;
    for (const int key : pairedKeys)
        if (virtualKey == key || virtualKey == key + 144) keys[key] = keys[key + 144] = down;
}

bool os::GetKeyState(int virtualKey) { return virtualKey >= 0 && virtualKey < 256 && keys[virtualKey]; }

struct os::Controller_c::Device_s {
    int descriptor = -1;
    std::string name;
    ControllerState_s state;
    std::array<input_absinfo, 6> ranges{};
    Bits_s<REL_MAX> relative;
    std::chrono::steady_clock::time_point lastMove;
    std::vector<ControllerState_s> recorded;  // in tests
    size_t nextRecorded = 0;

    ~Device_s() {
        if (descriptor >= 0) close(descriptor);
    }

    void Take(const input_event& event) {
        if (event.type == EV_ABS && event.code <= ABS_RZ) {
            const input_absinfo& range = ranges[event.code];
            const int width = std::max(range.maximum - range.minimum, 1);
            // Maps the device's range to -1000 to 1000: for 0 to 255, the value 255 gives 1000 and
            // 128 gives 1003 - 1000 = 3. The long long factor prevents overflow, and the width of
            // at least 1 a division by zero.
            state.axes[event.code] = static_cast<int>(2000ll * (event.value - range.minimum) / width - 1000);
        } else if (event.type == EV_REL && event.code <= REL_RZ) {  // older 3-D mice: how far the cap is pushed, at most about 350
            // A push of 175 gives 500, and 400 would give 1142 but is held at 1000.
            state.axes[event.code] = std::clamp(event.value * 1000 / 350, -1000, 1000);
            lastMove = std::chrono::steady_clock::now();
        } else if (event.type == EV_KEY && event.code >= BTN_MISC) {
            // Buttons from BTN_JOYSTICK on count from 0 again, so BTN_GAMEPAD, 16 codes later, is
            // button 16. Ordinary keyboard keys lie below BTN_MISC and are left out.
            const unsigned first = event.code >= BTN_JOYSTICK ? BTN_JOYSTICK : BTN_MISC;
            if (event.code - first < state.buttons.size()) state.buttons[event.code - first] = event.value != 0;
        }
    }
};

os::Controller_c::Controller_c(std::unique_ptr<Device_s> device) : device(std::move(device)) {}
os::Controller_c::~Controller_c() = default;
os::Controller_c::Controller_c(Controller_c&&) noexcept = default;
os::Controller_c& os::Controller_c::operator=(Controller_c&&) noexcept = default;

std::optional<os::Controller_c> os::Controller_c::Open() {
    auto device = std::make_unique<Device_s>();
    if (const char* file = std::getenv("QZT_CONTROLLER_FILE")) {
        // One state a line: six axes, then the numbers of the buttons that are down
        std::ifstream lines(file);
        // The line "0 0 500 0 0 0 3" means Z at 500 and button 3 down. An empty line is a state at
        // rest.
        for (std::string line; std::getline(lines, line);) {
            std::istringstream words(line);
            ControllerState_s state;
            for (int& axis : state.axes) words >> axis;
            for (size_t button; words >> button;)
                if (button < state.buttons.size()) state.buttons[button] = true;
            device->recorded.push_back(state);
        }
        if (device->recorded.empty()) return std::nullopt;
        device->name = file;
        return Controller_c(std::move(device));
    }

    std::vector<std::string> files;
    std::error_code failed;
    for (const auto& entry : std::filesystem::directory_iterator("/dev/input", failed))
        if (entry.path().filename().string().starts_with("event")) files.push_back(entry.path().string());
    // Sorted as text, so event10 comes before event2; this decides which device is the first.
    std::ranges::sort(files);
    for (const std::string& file : files) {
        // Without O_NONBLOCK the reading loop in Poll would wait for the next event instead of
        // ending.
        const int descriptor = open(file.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
        if (descriptor < 0) continue;
        if (!isController(descriptor)) {
            close(descriptor);
            continue;
        }
        // From here on the device owns the descriptor and closes it in its destructor.
        device->descriptor = descriptor;
        char name[256] = "";
        ioctl(descriptor, EVIOCGNAME(sizeof name - 1), name);
        device->name = name;
        ioctl(descriptor, EVIOCGBIT(EV_REL, sizeof device->relative.words), device->relative.words.data());
        for (unsigned axis = 0; axis < device->ranges.size(); ++axis)
            if (ioctl(descriptor, EVIOCGABS(axis), &device->ranges[axis]) != 0) device->ranges[axis] = {};
        return Controller_c(std::move(device));
    }
    return std::nullopt;
}

bool os::Controller_c::Poll(ControllerState_s& state) {
    Device_s& from = *device;
    if (!from.recorded.empty()) {  // the last state stays
        // With three recorded states, successive calls give the first, second, third, and then the
        // third again.
        state = from.recorded[std::min(from.nextRecorded++, from.recorded.size() - 1)];
        return true;
    }
    input_event event;
    ssize_t length;
    while ((length = read(from.descriptor, &event, sizeof event)) == sizeof event) from.Take(event);
    // No more events shows up as EAGAIN, while an unplugged device gives another error. errno is
    // read right after the loop, before other calls can change it.
    const bool there = length >= 0 || errno == EAGAIN || errno == EINTR;
    // Devices that tell only movements fall silent when the cap is let go.
    if (from.lastMove.time_since_epoch().count() && std::chrono::steady_clock::now() - from.lastMove > std::chrono::milliseconds(200)) {
        from.state.axes = {};
        // A zero time means that no relative movement is pending, so the axes are cleared once per
        // silence.
        from.lastMove = {};
    }
    state = from.state;
    return there;
}

bool os::Controller_c::HasAxis(int axis) const {
    if (axis < 0 || axis > ABS_RZ) return false;
    // A recording counts as having all six axes. An absolute axis without a real range counts as
    // absent.
    return !device->recorded.empty() || device->relative[axis] || device->ranges[axis].maximum > device->ranges[axis].minimum;
}
