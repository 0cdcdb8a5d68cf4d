#pragma once

// How long the business logic waits, in milliseconds. Tests set what they cannot wait for.
struct LogicLimits {
    int start = 1000;          // from a login to the subscription of its pushes
    int pushPass = 1000;       // between two passes over the parked pushes
    int renewal = 1000;        // before a broken subscription is renewed; doubled while that fails
    int calendar = 60000;      // between two looks whether a new day has begun
    int lookAgain = 5000;      // from an order in doubt to the next look at the lists; three more follow, ever later
    int cancellation = 10000;  // a replacement waits for the broker to show the old order as cancelled
};

inline LogicLimits logicLimits;
