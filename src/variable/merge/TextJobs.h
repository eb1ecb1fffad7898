// Two small jobs on the texts of a document. They ask and tell the user themselves.
#pragma once

namespace variable {

// Puts the selection on the active page and on all that follow. Its first text that is a whole
// number counts up from page to page, and those with the same number too if the user agrees: a
// ticket has its number on the stub as well, but a row and a seat may both be 1.
void NumberPagesJob();

// Every text of the document that equals the selected one is replaced as a whole.
void FindAndReplaceJob();

}  // namespace variable
