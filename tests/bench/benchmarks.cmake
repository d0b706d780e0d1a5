find_package(benchmark REQUIRED)
find_package(GTest REQUIRED)  # the fixtures that the benchmarks share with the tests

# Speed is measured by tests/bench/NAME_bench.cpp, one program each, and never by the tests.
function(house_bench name)
  cmake_parse_arguments(PARSE_ARGV 1 ITS "" "" "LIBRARIES;SOURCES;NEEDS")
  house_program(bench_${name} "tests/bench/${name}_bench.cpp;${ITS_SOURCES}" ${ITS_LIBRARIES}
                benchmark::benchmark GTest::gtest)
  target_compile_definitions(bench_${name} PRIVATE BUILD_DIR="${CMAKE_BINARY_DIR}")
  add_dependencies(bench_${name} artwork ${ITS_NEEDS})
endfunction()

house_bench(database LIBRARIES platform)
house_bench(framework LIBRARIES framework)
house_bench(link LIBRARIES link_server link_client master_drivers)
house_bench(data LIBRARIES station_data database)
house_bench(round LIBRARIES link database NEEDS kv7 kv7-1024 wheelhost artwork-1024)
house_bench(gui LIBRARIES station_gui)
house_bench(screen LIBRARIES station_screen)
house_bench(screen_1024 LIBRARIES station_1024 NEEDS artwork-1024)
house_bench(cabinet LIBRARIES station_1280 simulated_cabinet database NEEDS kv7 wheelhost)
house_bench(sas LIBRARIES station_1280 simulated_cabinet database NEEDS wheelhost)
house_bench(menus LIBRARIES station_setup link_server database SOURCES tests/station/menus/attended_station_fixture.cpp)
house_bench(reports LIBRARIES station_menus database SOURCES tests/station/gui/trial_display_fixture.cpp)
house_bench(setup LIBRARIES station_setup database SOURCES tests/station/gui/trial_display_fixture.cpp)
