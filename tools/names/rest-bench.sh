#!/bin/sh
# Better names in bench and fuzz, which the compiler's index doesn't cover: rest-bench.sh ROOT
cd "$1" || exit 1
rename() { # FILES OLD NEW...
    files=$1; shift
    while [ $# -gt 1 ]; do perl -pi -e "s/(?<!\\w)\\Q$1\\E(?!\\w)/$2/g unless m{^#include}" $files; shift 2; done
}
rename "bench/Allocations.cpp" PlaceOf CallPathOf MostLines MaxLines Remember RecordStack
rename "bench/Allocations.cpp bench/Allocations.h bench/FrameCosts.cpp" AllocationPlaces AllocationTracker
rename "bench/BattleFrame.cpp bench/Hosting.cpp" Living UsedVertexCount
rename "bench/Drawing.cpp" PlaceOf PositionOf
rename "bench/FrameCosts.cpp" Share Percentile
rename "bench/Main.cpp" ReadFigure ReadMeasurement m_figures m_measurements
rename "bench/Scene.cpp" MostBytes MaxBytes
rename "bench/World.cpp" PlaceOf ObstaclePosition StartOf StartPosition WayOf MovementOf
rename "fuzz/BattleHost.cpp" OneBattle SinglePlayerBattle
rename "fuzz/Password.cpp" PlaceOfSize SizeOffset
rename "fuzz/Values.cpp" ReadBack CheckRoundTrip
rename "fuzz/VillageHost.cpp" wish request
