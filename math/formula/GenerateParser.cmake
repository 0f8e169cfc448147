# Makes FormulaLexer and FormulaParser in the folder OUTPUT with the tool ANTLR3.
# The tool warns about its own templates on every run; only what concerns the grammar is shown.
execute_process(
  COMMAND ${ANTLR3} -lib . -fo ${OUTPUT} Formula.g
  WORKING_DIRECTORY ${CMAKE_CURRENT_LIST_DIR}
  RESULT_VARIABLE result
  OUTPUT_VARIABLE messages
  ERROR_VARIABLE messages)
string(REGEX REPLACE "warning\\(24\\):  template error[^\n]*\n" "" messages "${messages}")
if(messages)
  message("${messages}")
endif()
if(result)
  message(FATAL_ERROR "The formula grammar did not compile")
endif()
