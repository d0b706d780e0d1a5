find_package(GTest REQUIRED)
include(GoogleTest)

set(DISPLAY_FIXTURE tests/station/gui/trial_display_fixture.cpp)
house_files(unbuilt_tests tests *_test.cpp)

add_library(real_time_main STATIC tests/real_time/main.cpp)
target_link_libraries(real_time_main PUBLIC platform GTest::gtest)

# Every folder below tests/ is one test program.
#   LIBRARIES  what it is linked with: the folder that it mirrors
#   SOURCES    beside the folder's tests and fixtures
#   NEEDS      the programs that it runs and the pictures that it shows
#   ONLY       the tests that count, as a filter
#   REAL_TIME  its tests run the real programs: they start first, leave each other room, and are watched for stalls
#   ALONE      the test that needs the whole machine
function(house_tests folder)
  cmake_parse_arguments(PARSE_ARGV 1 ITS REAL_TIME "ONLY;ALONE" "LIBRARIES;SOURCES;NEEDS")
  house_files(sources tests/${folder} *_test.cpp *_fixture.cpp)
  list(REMOVE_ITEM unbuilt_tests ${sources})
  set(unbuilt_tests ${unbuilt_tests} PARENT_SCOPE)

  string(MAKE_C_IDENTIFIER test_${folder} name)
  set(main GTest::gtest_main)
  set(properties TIMEOUT 1000)  # ends what hangs: a busy machine may need minutes for what takes one alone
  if(ITS_REAL_TIME)
    set(main real_time_main)
    list(APPEND properties PROCESSORS 2 COST 100)
  endif()
  house_program(${name} "${sources};${ITS_SOURCES}" ${ITS_LIBRARIES} GTest::gmock ${main})
  target_compile_options(${name} PRIVATE -O0)  # builds in half the time, and only the tests' own code is slower
  target_compile_definitions(${name} PRIVATE SOURCE_DIR="${CMAKE_SOURCE_DIR}" BUILD_DIR="${CMAKE_BINARY_DIR}")
  if(ITS_NEEDS)
    add_dependencies(${name} ${ITS_NEEDS})
  endif()

  if(ITS_ALONE)
    gtest_discover_tests(${name} TEST_PREFIX "${folder}: " TEST_FILTER ${ITS_ALONE} DISCOVERY_TIMEOUT 120
                         PROPERTIES ${properties} RUN_SERIAL ON COST 1000)
    string(APPEND ITS_ONLY -${ITS_ALONE})
  endif()
  gtest_discover_tests(${name} TEST_PREFIX "${folder}: " TEST_FILTER "${ITS_ONLY}" DISCOVERY_TIMEOUT 120
                       PROPERTIES ${properties})
endfunction()

# A folder whose tests play at a table of the real programs.
macro(house_table_tests folder)
  house_tests(${folder} REAL_TIME LIBRARIES database SOURCES ${DISPLAY_FIXTURE}
              NEEDS played-station wheelhost kv7 artwork ${ARGN})
endmacro()

house_tests(folders LIBRARIES platform)
house_tests(platform LIBRARIES platform)
house_tests(framework LIBRARIES framework)
house_tests(database LIBRARIES database NEEDS wheeldb)
house_tests(master LIBRARIES simulated_board master database)
house_tests(master/drivers LIBRARIES simulated_board)
house_tests(link LIBRARIES link_server link_client master_drivers)
house_tests(station/data LIBRARIES station_data database NEEDS artwork)
house_tests(station/game LIBRARIES station_devices database)
house_tests(station/gui LIBRARIES station_gui link_server database NEEDS artwork)
house_tests(station/screen LIBRARIES station_screen database NEEDS artwork)
house_tests(station/devices LIBRARIES simulated_cabinet station_devices database)
house_tests(station/sas LIBRARIES station_sas database)
house_tests(station/menus LIBRARIES station_setup link_server database SOURCES ${DISPLAY_FIXTURE} NEEDS artwork)
house_tests(station/setup LIBRARIES station_setup link_server database SOURCES ${DISPLAY_FIXTURE} NEEDS artwork)
house_tests(artwork LIBRARIES artwork_kit SDL_image SDL_ttf NEEDS artwork)
house_tests(variants/station-1024 LIBRARIES station_1024 database NEEDS artwork-1024)

# Real stations with something added: a player and a plug, or somebody who tells what he sees inside.
house_program(played-station tests/system/played_station.cpp station_1280 ${CMAKE_DL_LIBS})
house_program(played-station-1024 tests/system/played_station.cpp station_1024 ${CMAKE_DL_LIBS})
house_program(watched-station tests/system/setup/watched_station.cpp station_1280)
house_program(inspected-station tests/variants/station-1024/table/inspected_station.cpp station_1024)

house_tests(real_time REAL_TIME ONLY "SecondTry.*")
house_tests(system/master REAL_TIME LIBRARIES simulated_board database NEEDS wheelhost)
house_table_tests(system ALONE Round.StationCutOffAtAnyMoment:CutStart.*)
house_table_tests(system/fairness LIBRARIES simulated_board link_client NEEDS wheelhost-legacy)
house_table_tests(system/cabinet LIBRARIES station_data simulated_cabinet
                  NEEDS kv7-1024 artwork-1024 watched-station)
house_table_tests(system/sas LIBRARIES simulated_board simulated_cabinet)
house_table_tests(system/menus LIBRARIES station_data simulated_cabinet NEEDS watched-station)
house_table_tests(system/setup LIBRARIES simulated_cabinet NEEDS watched-station)
house_files(evening tests/system/evening *.cpp)
house_table_tests(system/evening LIBRARIES simulated_board simulated_cabinet station_devices link_client SOURCES ${evening}
                  NEEDS kv7-1024 artwork-1024)

house_tests(variants/masters LIBRARIES master_legacy database)
house_tests(variants REAL_TIME LIBRARIES simulated_board master_legacy database
            NEEDS played-station wheelhost wheelhost-legacy artwork)
# Of the round's tests the small station takes the power cuts.
house_table_tests(variants/station-1024/table SOURCES tests/system/round_test.cpp
                  NEEDS played-station-1024 kv7-1024 inspected-station artwork-1024
                  ONLY "*SmallStation*" ALONE Round.StationCutOffAtAnyMoment)
target_compile_definitions(test_variants_station_1024_table PRIVATE STATION_BUILD="-1024")

if(unbuilt_tests)
  message(FATAL_ERROR "No test program is made of ${unbuilt_tests}.")
endif()
