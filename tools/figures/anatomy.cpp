/*
 * Models the parts of a human body as solid shapes and blends them into one figure. Heights are y
 * from the floor at 0 to about 1.8 at the crown, z points forward, and parts are described on one
 * side and doubled by OnBothSides. Arms and Hands are placed through OnArm, so they follow the
 * reference bones, while the other parts have fixed coordinates that must fit each other. Figure
 * joins everything but Skull and Ears, which are separate.
 */
#include "tools/figures/anatomy.h"

#include "tools/figures/bones.h"

namespace ZoMobile::Tools {

// Starts at the shoulder bone and goes along the arm. The factor is one over the square root of 2,
// so up is a true length on the diagonal, opposite to the direction that Hands calls in.
Vec3 Anatomy::OnArm(float along, float up, float front) {
    const float diagonal = 0.70710678f;
    return ReferenceBones()[RightShoulder].place + ArmDirection * along +
           Vec3(diagonal * up, diagonal * up, front);
}

Body Anatomy::Trunk() {
    const Body column = Column({{0.865f, 0.10f, 0.085f, -0.005f},
                                {0.92f, 0.150f, 0.108f, -0.006f},
                                {0.98f, 0.157f, 0.110f, -0.004f},
                                {1.05f, 0.142f, 0.099f, 0.004f},
                                {1.11f, 0.136f, 0.095f, 0.008f},
                                {1.19f, 0.149f, 0.104f, 0.004f},
                                {1.29f, 0.170f, 0.115f, -0.004f},
                                {1.37f, 0.166f, 0.107f, -0.012f},
                                {1.43f, 0.120f, 0.078f, -0.016f},
                                {1.47f, 0.068f, 0.060f, -0.016f}});
    // The centre is 0.072 from the middle but the radius is 0.083, so the two sides overlap and
    // blend over the breastbone. The seat below works the same way.
    const Body chest =
        OnBothSides(Egg({0.072f, 1.325f, 0.062f}, {0.083f, 0.062f, 0.044f}, FromEuler({0, 18, -8})));
    const Body seat = OnBothSides(Egg({0.068f, 0.925f, -0.058f}, {0.083f, 0.085f, 0.068f}));
    const Body shoulders = OnBothSides(Strand({{{0.03f, 1.485f, -0.03f}, 0.042f},
                                               {{0.1f, 1.448f, -0.028f}, 0.042f},
                                               {{0.165f, 1.425f, -0.015f}, 0.046f}}));
    const Body back =
        OnBothSides(Egg({0.085f, 1.30f, -0.07f}, {0.075f, 0.11f, 0.045f}, FromEuler({0, 0, 10})));
    // The widest blend in the file, so that the large masses run into each other without visible
    // seams.
    return Joined({column, chest, seat, shoulders, back}, 0.045f);
}

Body Anatomy::Arms() {
    // The radius shrinks to 0.038 at the elbow, swells to 0.043 just beyond it for the forearm and
    // ends at 0.0265 at the wrist, where Hands takes over.
    const Body bones = Strand({{OnArm(0.02f), 0.056f},
                               {OnArm(0.12f), 0.049f},
                               {OnArm(0.25f), 0.040f},
                               {OnArm(ElbowAt), 0.038f},
                               {OnArm(ElbowAt + 0.07f), 0.043f},
                               {OnArm(ElbowAt + 0.17f), 0.033f},
                               {OnArm(WristAt), 0.0265f}});
    const Body shoulder = Egg(OnArm(0.05f, 0.010f), {0.060f, 0.060f, 0.060f});
    // The eggs are longest in y, so this turn lays their length along the arm.
    const Quat along = FromTo({0, 1, 0}, ArmDirection);
    const Body front = Egg(OnArm(0.16f, 0.006f, 0.016f), {0.036f, 0.078f, 0.036f}, along);
    const Body behind = Egg(OnArm(0.15f, 0, -0.020f), {0.036f, 0.085f, 0.035f}, along);
    return OnBothSides(Joined({bones, shoulder, front, behind}, 0.03f));
}

Body Anatomy::Legs() {
    // The lowest point, at 0.10, lies inside the ankle strand of Feet, which runs from 0.12 to
    // 0.06. Moving one without the other would open a gap or a step.
    const Body bones = Strand({{{0.088f, 0.90f, -0.004f}, 0.089f},
                               {{0.098f, 0.74f, 0.004f}, 0.078f},
                               {{0.102f, 0.58f, 0.008f}, 0.058f},
                               {{0.101f, 0.50f, 0.010f}, 0.052f},
                               {{0.102f, 0.41f, -0.008f}, 0.050f},
                               {{0.101f, 0.25f, -0.014f}, 0.041f},
                               {{0.100f, 0.10f, -0.020f}, 0.032f}});
    const Body thigh = Egg({0.102f, 0.72f, 0.026f}, {0.062f, 0.14f, 0.056f});
    // The calf sits behind the bone line and the knee before it, which gives the leg its bend in
    // side view.
    const Body calf = Egg({0.106f, 0.375f, -0.030f}, {0.046f, 0.095f, 0.042f});
    const Body knee = Egg({0.101f, 0.505f, 0.030f}, {0.034f, 0.04f, 0.032f});
    return OnBothSides(Joined({bones, thigh, calf, knee}, 0.03f));
}

Body Anatomy::Hands() {
    // The fingers close around the grip; "in" is where the palm faces.
    const Vec3 wrist = OnArm(WristAt), grip = ReferenceBones()[RightHand].place;
    const Vec3 in(-0.70710678f, -0.70710678f, 0);
    const auto at = [&](Vec3 from, float along, float inwards, float front) {
        return from + ArmDirection * along + in * inwards + Vec3(0, 0, front);
    };
    const Quat turn = FromTo({0, 1, 0}, ArmDirection);
    // The short strand begins 0.03 before the wrist, so the hand overlaps the end of the arm and
    // the joint stays closed.
    const Body palm = Joined({Egg(at(wrist, 0.05f, 0.002f, 0.002f), {0.017f, 0.050f, 0.040f}, turn),
                              Strand({{at(wrist, -0.03f, 0, 0), 0.028f}, {at(wrist, 0.02f, 0, 0), 0.026f}})},
                             0.02f);
    std::vector<Body> fingers;
    for (int i = 0; i < 4; ++i) {
        // Fingers are 0.0205 apart and about 0.0204 thick, so neighbours just meet; the last is
        // thinner. At the knuckles the added 0.002 makes them overlap.
        const float front = 0.031f - 0.0205f * float(i), thick = i == 3 ? 0.0088f : 0.0102f;
        const float reach = i == 3 ? 0.9f : i == 1 ? 1.06f : 1;
        // The four points run from behind the grip, over its far side, to the palm side, so the
        // finger curls around it. Reach stretches the two middle points alone, which makes the
        // second finger the longest.
        fingers.push_back(Strand({{at(grip, -0.006f, -0.028f, front), thick + 0.002f},
                                  {at(grip, 0.020f * reach, -0.017f, front), thick + 0.001f},
                                  {at(grip, 0.024f * reach, 0.010f, front), thick},
                                  {at(grip, 0.002f, 0.024f, front), thick - 0.001f}}));
    }
    const Body thumb = Strand({{at(wrist, 0.022f, 0.008f, 0.026f), 0.0165f},
                               {at(wrist, 0.054f, 0.024f, 0.046f), 0.0135f},
                               {at(wrist, 0.078f, 0.046f, 0.038f), 0.0110f}});
    // The fingers are joined first with a small blend, so that they remain separate fingers; the
    // wider 0.012 is for the seams to palm and thumb.
    return OnBothSides(Joined(Joined(palm, Joined(fingers, 0.004f), 0.012f), thumb, 0.012f));
}

Body Anatomy::Feet() {
    const Body foot = Joined({Strand({{{0.1f, 0.12f, -0.020f}, 0.034f}, {{0.1f, 0.06f, -0.030f}, 0.036f}}),
                              Egg({0.1f, 0.035f, -0.045f}, {0.032f, 0.036f, 0.038f}),
                              Egg({0.104f, 0.034f, 0.045f}, {0.038f, 0.040f, 0.085f}, FromEuler({12, 4, 0})),
                              Egg({0.109f, 0.018f, 0.118f}, {0.045f, 0.022f, 0.048f}, FromEuler({0, 6, 0}))},
                             0.03f);
    // The eggs reach slightly below the floor, the toes to about -0.004. Cutting at 0 makes the
    // soles flat, and the small blend rounds their rim.
    return OnBothSides(Common(foot, Above(0), 0.008f));
}

Body Anatomy::Neck() {
    return Joined(
        Strand({{{0, 1.42f, -0.022f}, 0.064f}, {{0, 1.49f, -0.018f}, 0.055f}, {{0, 1.63f, -0.006f}, 0.045f}}),
        OnBothSides(Strand({{{0.016f, 1.445f, 0.030f}, 0.013f}, {{0.038f, 1.61f, -0.014f}, 0.015f}})), 0.02f);
}

Body Anatomy::Skull() {
    const Body head = Joined({Egg({0, 1.708f, -0.010f}, {0.080f, 0.091f, 0.099f}),
                              Egg({0, 1.640f, 0.026f}, {0.061f, 0.066f, 0.066f}),
                              Egg({0, 1.588f, 0.062f}, {0.026f, 0.021f, 0.022f}),
                              OnBothSides(Egg({0.047f, 1.650f, 0.060f}, {0.023f, 0.020f, 0.022f}))},
                             0.035f);
    const Body brow =
        OnBothSides(Strand({{{0.010f, 1.701f, 0.088f}, 0.010f}, {{0.050f, 1.706f, 0.068f}, 0.010f}}));
    const Body sockets = OnBothSides(Egg({0.0325f, 1.679f, 0.104f}, {0.022f, 0.014f, 0.018f}));
    const Body nose = Joined(Strand({{{0, 1.694f, 0.090f}, 0.0085f}, {{0, 1.650f, 0.1115f}, 0.0115f}}),
                             OnBothSides(Ball({0.0105f, 1.6465f, 0.1015f}, 0.0085f)), 0.008f);
    const Body lips = Joined(Egg({0, 1.6195f, 0.0915f}, {0.021f, 0.0065f, 0.010f}),
                             Egg({0, 1.6095f, 0.0895f}, {0.018f, 0.007f, 0.011f}), 0.004f);
    const Body eyes = OnBothSides(Ball({0.0325f, 1.679f, 0.0685f}, 0.0195f));
    // The order matters: the sockets are carved from head and brow before nose, lips and eyes are
    // added, or the cut would take part of them away. The eyeballs reach z = 0.088 and the sockets
    // begin at 0.086, so the eyes just show in the hollows.
    Body face = Without(Joined(head, brow, 0.02f), sockets, 0.014f);
    face = Joined(Joined(face, nose, 0.012f), lips, 0.010f);
    return Joined(face, eyes, 0.003f);
}

// At 0 the tip stays close to the round ear, at (0.088, 1.705, -0.022); at 1 it goes out, up and
// back to (0.128, 1.755, -0.072). The last egg is cut away to hollow the ear.
Body Anatomy::Ears(float pointed) {
    return OnBothSides(Without(
        Joined(Egg({0.082f, 1.675f, -0.008f}, {0.010f, 0.030f, 0.019f}, FromEuler({-12, 24, 0})),
               Strand({{{0.084f, 1.690f, -0.012f}, 0.010f},
                       {{0.088f + 0.04f * pointed, 1.705f + 0.05f * pointed, -0.022f - 0.05f * pointed},
                        0.0065f}}),
               0.012f),
        Egg({0.095f, 1.678f, -0.002f}, {0.008f, 0.018f, 0.010f}), 0.006f));
}

const Body& Anatomy::Figure() {
    // Built on the first call and kept until the program ends, so the returned reference stays
    // valid and later calls cost nothing.
    static const Body figure = [] {
        // Arms and neck are joined with a blend of 0, so they don't swell towards each other, and
        // then both flow into the trunk with 0.035.
        const Body trunk = Joined(Trunk(), Joined(Arms(), Neck(), 0), 0.035f);
        const Body legs = Joined(trunk, Legs(), 0.03f);
        return Joined(Joined(legs, Hands(), 0.01f), Feet(), 0.015f);
    }();
    return figure;
}

}  // namespace ZoMobile::Tools
