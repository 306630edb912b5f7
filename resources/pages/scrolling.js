"use strict";

// A page scrolls as the client's lists do: the mouse drags and flings it like a finger, and a mark tells where it is.

/// Whether an element has its own use for a drag.
function isControl(element) { return element.closest("input, textarea, audio, video") !== null; }

/// The table or formula around an element that is wider than the page, and moves across.
function wideAround(element) {
    while (element && !(element.matches("table, math") && element.scrollWidth > element.clientWidth))
        element = element.parentElement;
    return element;
}

// Such a table first gives up its margins. What is still too wide fades out where it goes on.
{
    const show = wide => {
        wide.classList.toggle("goes-back", wide.scrollLeft > 1);
        wide.classList.toggle("goes-on", wide.scrollWidth - wide.clientWidth - wide.scrollLeft > 1);
    };
    const fitTables = () => {
        for (const table of document.querySelectorAll("table")) {
            table.classList.remove("tight");
            table.classList.toggle("tight", table.scrollWidth > table.clientWidth);
        }
        document.querySelectorAll("table, math").forEach(show);
    };
    new ResizeObserver(() => requestAnimationFrame(fitTables)).observe(document.querySelector("main"));
    document.addEventListener("scroll", ({ target }) => target !== document && show(target), true);
}

{
    const slop = 8; // pixels that a resting mouse may wander
    const slowing = 500; // milliseconds of flight at full speed that a fling is worth
    const speedTime = 100; // milliseconds before the end that count for the speed
    const steady = 0.06; // pixels a millisecond at which a tap hits what it was meant for
    const late = 300; // milliseconds after which nobody means to stop a page any more that has come to its end
    const still = 100; // milliseconds without a move after which a page that a finger has flung lies still

    let drag = null;
    let flight = 0;
    let flightSpeed = 0; // pixels a millisecond, as it is seen
    let isTap = true; // until the mouse that is down has moved the page; not if it has stopped it
    let hasStopped = false; // the press has stopped the page
    let hadStopped = false; // the one before has
    let movedAt = 0;
    let isFinger = false; // what has touched the page last
    let rest = 0;

    const setSpeed = speed => {
        flightSpeed = speed;
        document.body.classList.toggle("gliding", speed >= steady);
    };
    const fly = (from, speed, start) => flight = requestAnimationFrame(now => {
        const decay = Math.exp(Math.min(0, start - now) / slowing);
        scrollTo(0, from + speed * slowing * (1 - decay));
        setSpeed(now - movedAt < late ? Math.abs(speed * decay) : 0);
        if (flightSpeed > 0.015)
            fly(from, speed, start);
    });
    const land = () => {
        cancelAnimationFrame(flight);
        setSpeed(0);
    };

    addEventListener("scroll", () => {
        movedAt = performance.now();
        if (!isFinger)
            return;
        // The browser itself moves the page for a finger, and tells no speed.
        setSpeed(steady);
        clearTimeout(rest);
        rest = setTimeout(setSpeed, still, 0);
    });
    for (const other of ["wheel", "keydown"])
        addEventListener(other, land, { passive: true });
    addEventListener("pointerdown", event => {
        hadStopped = hasStopped;
        hasStopped = flightSpeed >= steady;
        isTap = !hasStopped;
        land();
        isFinger = event.pointerType === "touch";
        const mayDrag = event.pointerType === "mouse" && event.button === 0 && !(isTap && isControl(event.target));
        const wide = wideAround(event.target);
        const left = wide && wide.scrollLeft + event.clientX;
        drag = mayDrag ? { top: scrollY + event.clientY, start: event, moves: [], wide, left } : null;
    });
    // Fields hear the press itself. The second click of a double click means what the first one did.
    addEventListener("mousedown", event => (isTap &&= !hadStopped || event.detail < 2) || event.preventDefault());
    addEventListener("pointermove", event => {
        if (!drag || !event.buttons)
            return;
        const { start, wide } = drag;
        const across = wide ? event.clientX - start.clientX : 0; // else the client turns the page
        if (isTap &&= Math.max(Math.abs(event.clientY - start.clientY), Math.abs(across)) <= slop)
            return;
        if (wide)
            wide.scrollLeft = drag.left - event.clientX;
        drag.moves.push(event);
        scrollTo(0, drag.top - event.clientY);
    });
    addEventListener("pointerup", event => {
        const moves = drag?.moves.filter(move => event.timeStamp - move.timeStamp < speedTime) ?? [];
        const [first, last] = [moves[0], moves[moves.length - 1]];
        if (last?.timeStamp > first?.timeStamp)
            fly(scrollY, (first.clientY - last.clientY) / (last.timeStamp - first.timeStamp), performance.now());
        drag = null;
    });
    addEventListener("click", event => {
        if (isTap || !event.detail) // without detail: by a key
            return;
        event.stopPropagation();
        event.preventDefault();
    }, true);

    // A drag marks text or moves the page. The browser would drag what is marked, or a link, elsewhere.
    addEventListener("dragstart", event => event.preventDefault());
    addEventListener("mousedown", event => {
        if (event.button === 0 && !event.shiftKey && !event.defaultPrevented)
            getSelection().empty();
    });

    const mark = Object.assign(document.body.appendChild(document.createElement("div")), { id: "mark" });
    addEventListener("scroll", () => {
        const whole = document.documentElement.scrollHeight;
        const length = Math.max(30, innerHeight * innerHeight / whole);
        mark.style.height = `${length}px`;
        mark.style.top = `${(innerHeight - length) * scrollY / (whole - innerHeight)}px`;
        mark.getAnimations().forEach(fading => fading.cancel());
        mark.animate({ opacity: [1, 1, 1, 0] }, 900);
    });
}
