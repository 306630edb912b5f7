"use strict";

// A page scrolls as the client's lists do: the mouse drags and flings it like a finger, and a mark tells where it is.

/// Whether an element has its own use for a drag.
function isControl(element) { return element.closest("input, textarea, audio, video") !== null; }

{
    const slop = 8; // pixels that a resting mouse may wander
    const slowing = 500; // milliseconds of flight at full speed that a fling is worth
    const speedTime = 100; // milliseconds before the end that count for the speed
    const aiming = 300; // milliseconds from when a hand aims at something until it taps
    const steady = 25; // pixels that the page may have moved meanwhile for the tap to hit it

    let drag = null;
    let flight = 0;
    let trail = []; // where the page has been while a hand aimed; empty until one has let go of it
    let isTap = true; // until the mouse that is down has moved the page; not if it has stopped it
    let hasStopped = false; // the press has stopped the page
    let hadStopped = false; // the one before has

    const showGliding = () => {
        const moved = Math.abs(scrollY - (trail[0] ?? scrollY));
        return document.body.classList.toggle("gliding", moved > steady);
    };
    const follow = trail => {
        trail.push(scrollY);
        showGliding();
        setTimeout(() => {
            if (trail.length > 1)
                trail.shift();
            showGliding();
        }, aiming);
    };
    const letGo = () => follow(trail = []);
    const fly = (from, speed, start) => flight = requestAnimationFrame(now => {
        const decay = Math.exp(Math.min(0, start - now) / slowing);
        const top = from + speed * slowing * (1 - decay);
        scrollTo(0, top);
        if (Math.abs(speed * decay) > 0.015 && Math.abs(scrollY - top) < 1)
            fly(from, speed, start);
    });
    const land = () => {
        cancelAnimationFrame(flight);
        trail = [];
        showGliding();
    };

    addEventListener("scroll", () => trail.length && follow(trail));
    // The browser moves the page for a finger, from the first of these on. A recording keeps the second to itself.
    for (const sign of ["pointercancel", "touchend"])
        addEventListener(sign, letGo, { passive: true });
    for (const other of ["wheel", "keydown"])
        addEventListener(other, land, { passive: true });
    addEventListener("pointerdown", event => {
        hadStopped = hasStopped;
        hasStopped = showGliding();
        isTap = !hasStopped;
        land();
        const mayDrag = event.pointerType === "mouse" && event.button === 0 && !(isTap && isControl(event.target));
        drag = mayDrag ? { top: scrollY + event.clientY, start: event.clientY, moves: [] } : null;
    });
    // Fields hear the press itself. The second click of a double click means what the first one did.
    addEventListener("mousedown", event => (isTap &&= !hadStopped || event.detail < 2) || event.preventDefault());
    addEventListener("pointermove", event => {
        if (!drag || !event.buttons || (isTap &&= Math.abs(event.clientY - drag.start) <= slop))
            return;
        drag.moves.push(event);
        scrollTo(0, drag.top - event.clientY);
    });
    addEventListener("pointerup", event => {
        const moves = drag?.moves.filter(move => event.timeStamp - move.timeStamp < speedTime) ?? [];
        const [first, last] = [moves[0], moves[moves.length - 1]];
        if (last?.timeStamp > first?.timeStamp) {
            letGo();
            fly(scrollY, (first.clientY - last.clientY) / (last.timeStamp - first.timeStamp), performance.now());
        }
        drag = null;
    });
    addEventListener("click", event => {
        if (isTap || !event.detail) // without detail: by a key
            return;
        event.stopPropagation();
        event.preventDefault();
    }, true);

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
