// Shapes priced by the catalogue. A shape's colour record keeps its entries, its prices and the
// quantities that take long to measure.
#pragma once

#include "costing/CuttingTime.h"
#include "costing/catalog/Catalog.h"
#include "costing/table/CostTable.h"

namespace costing {

// Reads the selection as ReadSelection does. The area of a group is the sum of its members' areas:
// in the one curve that a group becomes, a letter on a plate would count as a hole.
bool ReadShapesToPrice(TZelkShapes& shapes);

// Gives every shape the last material and service of its colour, else the first ones, measures it,
// and sorts the shapes by the names of their colours. False: it was stopped.
bool AssignCatalog(TZelkShapes& shapes, const TCatalog& catalog, Progress& progress);

// Measures what the shape's service needs and the shape lacks, and prices its time anew. It must
// follow every change of the service.
void MeasureForService(TZelkOneShape& shape, const TCatalog& catalog,
                       const CuttingParameters& cutting);

// Two paths lie on each other, node for node from their start, and would be charged twice.
bool HasDuplicates(const TZelkShapes& shapes);

// Each row holds the block of material that its shape is cut from, and the service done on it.
CostTable BuildCostTable(const TZelkShapes& shapes, const TCatalog& catalog, CostUnits units);

}  // namespace costing
