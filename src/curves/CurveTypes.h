// The kinds of segments, nodes, line ends and corners. The numbers are those that settings and
// callers know.
#pragma once

enum class VGSegmentType { Line = 0, Curve = 1 };
enum class VGNodeType { Cusp = 0, Smooth = 1, Symmetrical = 2 };
enum class VGPlace { Outside = 0, OnEdge = 1, Inside = 2 };
enum class VGCap { Butt = 0, Round = 1, Square = 2 };
enum class VGJoin { Mitre = 0, Round = 1, Bevel = 2 };
enum class VGSide { Inside = 0, Outside = 1 };
enum class VGCorner { Bevel, Round, Square };
