# make run    builds Zelk and starts it
# make test   builds it and runs the tests
# make bench  builds it and measures its speed
#
# On Debian each of them installs what is missing (see packages.txt).
.PHONY: build run test sanitize bench packages format

build: packages
	@test -f build/build.ninja || cmake --preset release
	@cmake --build build

run: build
	@cmake/run-example.sh

test: build
	@ctest --test-dir build --output-on-failure --parallel $$(nproc)

# The same tests with address and undefined-behaviour sanitizers.
sanitize: packages
	@test -f build-sanitize/build.ninja || cmake --preset sanitize
	@cmake --build build-sanitize
	@ctest --test-dir build-sanitize --output-on-failure --parallel $$(nproc)

bench: build
	@cmake --build build --target zelkbench
	@build/bin/zelkbench

packages:
	@cmake/install-packages.sh

format:
	@git ls-files '*.h' '*.cpp' | xargs clang-format -i
