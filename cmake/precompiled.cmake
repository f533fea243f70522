# Most of a file's compile time goes into the system's headers, so they are compiled once for each set of flags.
# The result lies in ZO_CACHE, outside the checkout: every clone then compiles with the same command, and ccache
# can serve it.
set(ZO_COMMON_HEADERS ${CMAKE_CURRENT_LIST_DIR}/common_headers.h)
# An update of the system's headers makes it anew.
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${ZO_COMMON_HEADERS})
if(EXISTS /var/lib/dpkg/status)
  set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS /var/lib/dpkg/status)
endif()

# Sets `result` to the options that compile with `flags` and with the headers precompiled for them.
function(zo_precompile result)
  separate_arguments(flags UNIX_COMMAND "${CMAKE_CXX_FLAGS}")
  list(APPEND flags -std=c++20 ${ARGN})
  if(CMAKE_CROSSCOMPILING)
    list(APPEND flags --target=${CMAKE_CXX_COMPILER_TARGET} --sysroot=${CMAKE_SYSROOT})
  endif()
  file(READ ${ZO_COMMON_HEADERS} text)
  string(SHA1 key "${CMAKE_CXX_COMPILER_VERSION} ${flags} ${text}")
  string(SUBSTRING ${key} 0 12 key)
  set(folder ${ZO_CACHE}/headers/${key})
  file(MAKE_DIRECTORY ${folder})
  file(LOCK ${folder} DIRECTORY GUARD FUNCTION)
  execute_process(COMMAND ${CMAKE_CXX_COMPILER} ${flags} -include-pch ${folder}/common.pch -fsyntax-only -x c++ /dev/null
    RESULT_VARIABLE outdated OUTPUT_QUIET ERROR_QUIET)
  if(outdated)
    file(WRITE ${folder}/common.h "${text}")
    execute_process(COMMAND ${CMAKE_CXX_COMPILER} ${flags} -fpch-instantiate-templates -x c++-header common.h -o common.pch
      WORKING_DIRECTORY ${folder} COMMAND_ERROR_IS_FATAL ANY)
  endif()
  set(${result} ${ARGN} "SHELL:-include-pch ${folder}/common.pch" PARENT_SCOPE)
endfunction()
