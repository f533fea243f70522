#pragma once

#include "tools/pack/pack.h"

namespace ZoMobile::Tools {

/// Assets that a program makes better than a hand. Each generator is a function that adds its files, listed
/// in generators.cpp; tools/drawing has the brushes for pictures and models.
void Generate(Pack& pack);

void CopyTypefaces(Pack& pack);
/// The bar along the bottom of the world's screen.
void AddTaskbar(Pack& pack);
/// Marks of players who lead by national points, and emblems of the nations.
void AddRankMarks(Pack& pack);
void BuildHalls(Pack& pack);
void BuildHallAir(Pack& pack);
/// The stick that walks the character.
void AddStick(Pack& pack);
/// Signs at a selected target, and rims of the hotbar.
void PaintFightArt(Pack& pack);
void PaintSwitchWindow(Pack& pack);
void PaintCrests(Pack& pack);
/// Of the world, for the screens that players wait at.
void PaintVistas(Pack& pack);
/// The game's name, and the moon of the login page.
void PaintLoginArt(Pack& pack);

}  // namespace ZoMobile::Tools
