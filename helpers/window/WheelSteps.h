#pragma once

#include "platform/user/User.h"

// Touch pads and fine wheels send parts of a notch. They add up to steps.
class CWheelSteps {
public:
    int Turn(short delta, int perNotch = 1) {  // above 0: away from the user
        m_turned += delta * perNotch;
        const int steps = m_turned / WHEEL_DELTA;
        m_turned %= WHEEL_DELTA;
        return steps;
    }

private:
    int m_turned = 0;
};
