// Cutting a path at lengths along it. Every cut is measured on the whole path, so errors don't add
// up from piece to piece. The place and direction at a length are told by TZelkOnePath::PlaceAt.
#pragma once

#include <span>
#include <vector>

#include "model/ShapesClass.h"

// The stretch between two lengths, with the path's name, tags and colours; curves stay curves. The
// lengths are limited to the path, and the piece has no segments unless `from` lies before `to`.
// Pieces that meet at one length meet at exactly one point.
TZelkOnePath PieceOf(const TZelkOnePath& path, double from, double to);

// The pieces in their order along the path. The lengths may come in any order; those that are
// repeated, or lie at or beyond the path's ends, make no piece. A closed path also parts at its
// start.
std::vector<TZelkOnePath> SplitAt(const TZelkOnePath& path, std::span<const double> lengths);

// The flattening as one line: where segments meet, their common point stands once.
TNodeSimpleArr PolylineOf(const TZelkOnePath& path);
