/*
 * Decides from two fixed tables whether an item fits an inventory slot and whether a class may
 * wear it. The two questions are independent, and a caller that needs both must ask both.
 */
#include "catalogs/items/equipment_slots.h"

namespace ZoMobile::EquipmentSlotResolver {

namespace {

// A second slot of -1 means there is only one.
struct Fit {
    int itemSlot, first, second = -1;
};
constexpr Fit Fits[] = {{0, 6, 8},   {1, 6},    {2, 8},    {3, 6},    {4, 8},       {5, 4},
                        {6, 10},     {7, 1},    {8, 12},   {9, 13},   {10, 0, 2},   {11, 3},
                        {12, 9, 11}, {13, 5},   {14, 7},   {20, 5},   {25, 49, 50}, {100, 44, 45},
                        {105, 46},   {107, 43}, {110, 42}, {111, 47}, {112, 48}};

/// By the last two digits of class ids; a code without a row is for its own class alone.
struct Wearers {
    int requirement;
    int classes[6];
};
constexpr Wearers Required[] = {{1, {1, 5, 6, 13, 14, 15}},
                                {2, {2, 7, 8}},
                                {3, {3, 9, 10}},
                                {4, {4, 11, 12}},
                                {5, {5, 6, 14, 15}},
                                {6, {6, 15}},
                                {7, {7, 8}},
                                {9, {9, 10}},
                                {11, {11, 12}},
                                {13, {13, 14, 15}},
                                {14, {14, 15}}};

}  // namespace

bool IsInventorySlotCompatible(int itemSlot, int destination) {
    // Without this, a destination of -1 would equal the unused second slot of many rows and count
    // as fitting.
    if (destination < 0) return false;
    for (const Fit& fit : Fits)
        if (fit.itemSlot == itemSlot) return destination == fit.first || destination == fit.second;
    return false;
}

bool MatchesRequiredClass(int requirement, int classId) {
    // The nation is dropped: requirement 5 admits 106 and 206 alike, both having code 6, while
    // requirement 6 does not admit 105.
    const int code = classId % 100;
    if (requirement == 0 || requirement == code) return true;
    // Short rows are filled up with zeros, so 0 must be skipped; otherwise class 200, whose code
    // is 0, would match them. A requirement without a row, such as 8, has already been decided by
    // the equality above.
    for (const Wearers& wearers : Required)
        if (wearers.requirement == requirement)
            for (int wearer : wearers.classes)
                if (wearer != 0 && wearer == code) return true;
    return false;
}

}  // namespace ZoMobile::EquipmentSlotResolver
