# How each folder of the house becomes a library, a program or a test.

option(LUDO_SANITIZE "Build with the address and undefined-behaviour sanitizers" OFF)

add_library(house INTERFACE)
target_include_directories(house INTERFACE ${PROJECT_SOURCE_DIR})
target_compile_options(house INTERFACE -Wall -Wextra -Werror -Wno-unused-parameter -Wno-missing-field-initializers)
if(LUDO_SANITIZE)
    target_compile_options(house INTERFACE -O1 -fsanitize=address,undefined -fno-sanitize-recover=all -fno-omit-frame-pointer)
    target_link_options(house INTERFACE -fsanitize=address,undefined)
endif()

# The headers that nearly every file includes, parsed once.
add_library(common_headers STATIC ${PROJECT_SOURCE_DIR}/cmake/common.cpp)
target_link_libraries(common_headers PUBLIC house)
target_precompile_headers(common_headers PRIVATE ${PROJECT_SOURCE_DIR}/cmake/common.h)
set(COMMON_PCH ${CMAKE_BINARY_DIR}/CMakeFiles/common_headers.dir/cmake_pch.hxx.pch)

# The compiler cache knows the precompiled headers by what they are made of, so that every checkout shares one cache.
find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime
        CCACHE_PCH_EXTSUM=1 CCACHE_NOHASHDIR=1 CCACHE_BASEDIR=${PROJECT_SOURCE_DIR} ${CCACHE})
    target_compile_options(house INTERFACE "$<$<COMPILE_LANGUAGE:CXX>:SHELL:-Xclang -fno-pch-timestamp>")
    file(SHA256 ${PROJECT_SOURCE_DIR}/cmake/common.h common_sum)
    file(WRITE ${COMMON_PCH}.sum "${common_sum} ${CMAKE_BUILD_TYPE} ${LUDO_SANITIZE}")
    set_property(TARGET common_headers PROPERTY CXX_COMPILER_LAUNCHER)
endif()

function(_furnish target)
    target_compile_options(${target} PRIVATE "SHELL:-include-pch ${COMMON_PCH}")
    set_source_files_properties(${ARGN} PROPERTIES OBJECT_DEPENDS ${COMMON_PCH})
endfunction()

# room(engine_base USES fmt::fmt ...): the library of the current folder's files.
function(room name)
    cmake_parse_arguments(ROOM "" "" "USES" ${ARGN})
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS *.cpp)
    if(NOT sources)
        add_library(${name} INTERFACE)
        target_link_libraries(${name} INTERFACE house ${ROOM_USES})
        return()
    endif()
    add_library(${name} STATIC ${sources})
    target_link_libraries(${name} PUBLIC house ${ROOM_USES})
    _furnish(${name} ${sources})
endfunction()

# program(ludo-bench FILES bench/*.cpp USES ...): a program in the bin folder.
function(program name)
    cmake_parse_arguments(PROGRAM "" "" "FILES;USES" ${ARGN})
    file(GLOB sources CONFIGURE_DEPENDS ${PROGRAM_FILES})
    add_executable(${name} ${sources})
    target_link_libraries(${name} PRIVATE house ${PROGRAM_USES})
    _furnish(${name} ${sources})
endfunction()

# tests_of(engine/base USES engine_base): one test program for each room, in bin/tests.
function(tests_of folder)
    cmake_parse_arguments(TESTS "" "" "USES" ${ARGN})
    string(REPLACE "/" "_" name ${folder})
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/${folder}/*.cpp)
    if(NOT sources)
        return()
    endif()
    add_executable(test_${name} ${sources})
    target_link_libraries(test_${name} PRIVATE house GTest::gtest GTest::gtest_main ${TESTS_USES})
    set_target_properties(test_${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${LUDO_OUTPUT}/bin/tests)
    _furnish(test_${name} ${sources})
    add_dependencies(all_tests test_${name})
endfunction()
add_custom_target(all_tests)
