#pragma once

#include "platform/user/Numbers.h"

// Touch pads and fine wheels send parts of a notch. They add up to steps.
class CWheelSteps {
public:
    int Turn(short delta, int perNotch = 1) {  // above 0: away from the user
        m_turned += delta * perNotch;
        const int steps = m_turned / WHEEL_DELTA;
        m_turned %= WHEEL_DELTA;
        return steps;
    }
    // For what moves by one a message, however far the wheel was turned: -1, 0 or 1.
    int Step(short delta) {
        const int steps = Turn(delta);
        return steps > 0 ? 1 : steps < 0 ? -1 : 0;
    }

private:
    int m_turned = 0;
};
