# make run    builds Zelk and starts it
# make test   builds it and runs the tests
# make bench  builds it and measures its speed
#
# On Debian each of them installs what is missing (see packages.txt).
.PHONY: build run test sanitize bench packages format

build/build.ninja:
	@cmake --preset release

build: packages build/build.ninja
	@cmake --build build

run: packages build/build.ninja
	@cmake --build build --target zelkdesk
	@cmake/run-example.sh

test: build
	@ctest --test-dir build --output-on-failure --parallel $$(nproc)

build-sanitize/build.ninja:
	@cmake --preset sanitize

# The same tests with address and undefined-behaviour sanitizers.
sanitize: packages build-sanitize/build.ninja
	@cmake --build build-sanitize
	@ctest --test-dir build-sanitize --output-on-failure --parallel $$(nproc)

bench: build
	@cmake --build build --target zelkbench
	@build/bin/zelkbench

packages:
	@cmake/install-packages.sh

format:
	@git ls-files '*.h' '*.cpp' | xargs clang-format -i
