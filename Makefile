# make        builds Zelk
# make run    builds it and starts it
# make test   builds it and runs the tests
# make bench  builds it and measures its speed
#
# On Debian each of them installs what is missing (see packages.txt).
.PHONY: build run test sanitize bench packages format

# Ninja starts no further compiler while other work keeps all cores busy.
LOAD = -- -l $$(($$(nproc) + 4))

build: build/build.ninja
	@cmake --build build $(LOAD)

build/build.ninja: packages
	@cmake/set-up.sh build release

run: build/build.ninja
	@cmake --build build --target zelkdesk $(LOAD)
	@cmake/run-example.sh

test: build
	@ctest --test-dir build --output-on-failure --parallel $$(nproc)

build-sanitize/build.ninja: packages
	@cmake/set-up.sh build-sanitize sanitize

# The same tests with address and undefined-behaviour sanitizers, and with assertions.
sanitize: build-sanitize/build.ninja
	@cmake --build build-sanitize $(LOAD)
	@ctest --test-dir build-sanitize --output-on-failure --parallel $$(nproc)

bench: build
	@cmake --build build --target zelkbench $(LOAD)
	@build/bin/zelkbench

packages:
	@cmake/install-packages.sh

format:
	@cmake/install-packages.sh clang-format
	@git ls-files '*.h' '*.cpp' | xargs -P $$(nproc) -n 50 clang-format -i
