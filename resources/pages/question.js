"use strict";

// What both pages know of a question, which the client has read for them, and of the texts that its answers travel in.
// A question has a title and parts: what is answered, each with its id, title, options, right answer and analysis.

const alphabet = [..."ABCDEFGHIJKLMNOPQRSTUVWXYZ"];

/// The letters of a choice, such as "A.C". Those given on a computer may have markup around them.
function letters(given) {
    const plain = document.createElement("template");
    plain.innerHTML = given ?? "";
    return alphabet.filter(letter => plain.content.textContent.toUpperCase().includes(letter));
}

/// The values of a text such as "5001.A,5002.3.5, 4", by id. Values hold commas and full stops themselves.
function readPairs(text = "", parts) {
    const values = {};
    parts.forEach(({ id }, index) => {
        if (!text.startsWith(`${id}.`))
            return;
        const next = parts[index + 1] ? text.indexOf(`,${parts[index + 1].id}.`) : -1;
        const end = next < 0 ? text.length : next;
        values[id] = text.slice(`${id}.`.length, end);
        text = text.slice(end + 1);
    });
    return values;
}

/// Makes an element with a class and children. A text among the children is only a text.
function make(tag, name, ...children) {
    const element = document.createElement(tag);
    element.className = name;
    element.append(...children);
    return element;
}

function copy(template) {
    return document.getElementById(template).content.firstElementChild.cloneNode(true);
}

// Where texts are read, and nothing takes effect yet. As it says nothing of its kind, a table may stand within a line,
// as in old pages: that is how many fractions were written.
const drafts = new DOMParser().parseFromString("", "text/html");

/// A text of the question, with its markup. `blank` makes what stands in the place of each blank.
function makeText(html, blank = number => make("u", "number", number)) {
    const content = drafts.createElement("div");
    const written = (html ?? "").replace(/<内部序号>.*?<\/内部序号>/gs, "<u class=blank></u>")
        .replace(/（\s+）/g, "<span class=gap>$&</span>")
        .replace(/(<\/?)m(ml)?:/gi, "$1") // of formulas
        .replace(/(?<!\d|\b[A-Z]\.)(&nbsp;|\xa0)(?=[a-z])(?![^<]*>)/gi, "$&<wbr>") // between words
        .replace(/[－−](?=\d)(?![^<]*>)|(?=<su[bp]\b)/gi, "$&\u2060"); // a number stays whole
    content.innerHTML = keepBlanksInParts(written);
    continueFormulas(content); // reads anew, so before it is disarmed
    disarm(content);
    fitToPage(content);
    completeFormulas(content);
    const text = make("div", "text", ...content.childNodes);
    let count = 0;
    for (const place of text.querySelectorAll(".blank"))
        place.replaceWith(blank(++count));
    for (const media of text.querySelectorAll("audio, video")) {
        media.controls = true; // without them a recording is not even seen
        media.setAttribute("controlslist", "nodownload noplaybackrate");
    }
    keepMarks(text);
    return text;
}

/// Many texts were written for a sheet of paper, with lengths that fit it.
function fitToPage(content) {
    for (const element of content.querySelectorAll("[style], [nowrap], nobr")) {
        const { style } = element;
        if (style.overflow === "hidden" && style.width === "1px" && element.firstChild)
            element.hidden = true; // an editor has left there what was pasted
        const isPicture = element.matches("img");
        const picture = element.querySelector("img, table");
        const stage = element.closest("[style*=relative]");
        const hangsInLine = picture && stage?.matches("span")
            && !stage.querySelector(":is(img, table):not([style*=absolute] *)");
        const isLabel = !isPicture && stage && !hangsInLine; // it stands on a picture, or on letters
        if (/absolute|fixed/.test(style.position) && !isLabel)
            Object.assign(style, { position: "", margin: "" });
        if (style.position === "relative" && element.querySelector("img"))
            style.top = ""; // a formula of a word processor: here it stands in the middle of its line
        if (element.textContent.length > 12 && (style.whiteSpace === "nowrap" || element.matches("[nowrap], nobr")))
            style.whiteSpace = "normal";
        if (style.whiteSpace === "pre")
            style.whiteSpace = "pre-wrap";
        if (!style.writingMode && !element.matches("img, svg, tr, td, th")) // cells grow by themselves
            Object.assign(style, { minHeight: style.height, height: "", overflow: "" });
        if (style.textAlign === "justify")
            style.textAlign = "";
        style.wordBreak = "";
        // What was not given, or is no length, makes no valid value, and stays.
        style.lineHeight = `max(${style.lineHeight}, 1.3em)`;
        for (const side of ["marginTop", "marginRight", "marginBottom", "marginLeft", "paddingLeft", "paddingRight"])
            style[side] = `clamp(0px, ${style[side]}, 20vw)`;
        const room = `(${style.marginLeft || "0px"} + ${style.paddingLeft || "0px"})`.replace("auto", "0px");
        if (element.matches("td, th, col"))
            style.maxWidth = style.minWidth = ""; // the table shares out its width
        else {
            style.maxWidth = `min(${style.maxWidth.replace(/^(none)?$/, "100%")}, 100% - ${room})`;
            style.minWidth = `min(${style.minWidth}, 100% - ${room})`;
        }
        if (style.position === "absolute" && !picture) // a label may be wider than what it stands on
            style.maxWidth = `max(100%, 80vw - ${style.left || "0px"})`.replace("auto", "0px");
        style.textIndent = `clamp(-1 * ${room}, ${style.textIndent}, 20vw)`;
        style.setProperty("--indent", style.textIndent); // which pictures leave free
    }
    for (const picture of content.querySelectorAll("img")) {
        const { style } = picture;
        if (!style.width && !picture.hasAttribute("width"))
            style.maxHeight = style.height || `${picture.getAttribute("height")}px`;
        // Its room is kept until it comes. Lengths of two units make no valid ratio, and none is set.
        style.aspectRatio = `auto ${style.width} / ${style.height}`.replace(/([a-z]+)( \/ .+)\1$/, "$2");
        style.height = ""; // follows from the width
        const row = picture.closest("tr"); // where the words beside it would leave it no room
        style.maxWidth = row ? `max(3em, ${75 / row.cells.length}vw)`
            : `min(${style.maxWidth || "100%"}, 100% - max(0px, var(--indent, 0px)))`;
    }
}

/// The browser would begin a line with the mark that follows a formula, a picture or a blank.
function keepMarks(text) {
    for (const found of text.querySelectorAll("math, input, img, span[style*=inline-block], span > table")) {
        const part = found.matches("table") ? found.parentNode : found;
        const next = part.nextSibling;
        if (!/^[，。．、；：？！）,.;:?!)]/.test(next?.data))
            continue;
        const line = make("span", "marked");
        part.replaceWith(line);
        line.append(part, next.data[0]);
        next.data = next.data.slice(1);
    }
}

/// A question runs no script and styles nothing around it, and it may not go to an address either: that is how answers
/// are told. What is written into fields of its own would be lost.
function disarm(content) {
    content.querySelectorAll("meta, style").forEach(order => order.remove());
    content.querySelectorAll("input, textarea, select, button").forEach(field => field.inert = true);
    for (const other of content.querySelectorAll("[class]:not(u.blank, span.gap, .listed)"))
        other.removeAttribute("class"); // a note of another page is none of ours, which may be hidden
    for (const link of content.querySelectorAll("a[href], area[href]"))
        if (!/^\s*https?:/i.test(link.getAttribute("href")))
            link.removeAttribute("href");
}

addEventListener("click", event => {
    const link = event.target.closest("a, area");
    if (!link)
        return;
    event.preventDefault();
    openLink(link.getAttribute("href")?.trim());
});

// A picture or recording that a broken line kept away comes soon after the line is back. One that does not exist is
// asked for less often.
const longestPause = 16000; // milliseconds
const pauses = new WeakMap();
document.addEventListener("error", ({ target: media }) => {
    // What was to begin by itself would do so at a later try, wherever the student is by then.
    Object.assign(media, { autoplay: false, onloadedmetadata: null });
    // Its clock may have begun to run. Where a server sends only the whole, it would begin at its start for ever.
    if (media.seekable?.length && media.seekable.end(0) > 0.2 && media.currentTime < 0.1)
        return beginLater(media);
    const pause = pauses.get(media) ?? 2000;
    pauses.set(media, Math.min(2 * pause, longestPause));
    setTimeout(() => media.isConnected && askAgain(media), pause);
}, true);

/// Apple's devices keep some sound from before the start of a recording. The browser refuses that, and plays the rest.
function beginLater(media) {
    const { paused } = media;
    media.preload = "metadata"; // else it would read from the start all the same
    media.src = media.currentSrc.replace(/#.*|$/, "#t=0.13"); // seconds: no sound is coded in longer pieces
    if (!paused) // by itself, as a pause on the way prevents that: the student may have turned the page
        media.onloadedmetadata = () => { media.autoplay = true; };
}

/// A picture is asked for aside: in its place it would move what stands below at each try, options among it.
function askAgain(media) {
    const begin = () => { media.src = media.src; };
    if (!(media instanceof HTMLImageElement))
        return begin();
    const aside = new Image();
    aside.onload = begin;
    aside.onerror = () => media.dispatchEvent(new Event("error"));
    aside.src = media.src;
}

/// The options of a part, each an element of the tag, which knows whether it was chosen and whether it is right.
function makeOptions({ options, answer: rightText }, answer, tag) {
    const right = letters(rightText);
    const chosen = letters(answer);
    return make("div", right.length > 1 ? "options many" : "options", ...options.map(({ letter, text }) => {
        const option = make(tag, "option", make("i", "", letter), makeText(text));
        option.classList.toggle("chosen", chosen.includes(letter));
        option.classList.toggle("right", right.includes(letter));
        return option;
    }));
}

/// What was written as an answer, or about one: its text and its pictures. Computers put markup in it.
function readWritten(written, markup = /^\s*<(\w+)\b[^]*<\/\1>\s*$/) {
    const plain = document.createElement("template");
    const read = html => {
        plain.innerHTML = html;
        return plain.content.textContent;
    };
    const pictures = written.match(/<img\b[^>]*>/gi) ?? [];
    if (!pictures.length && !markup.test(written))
        return { text: written.replace(/&#?\w+;/g, read), pictures };
    return { text: read(written.replace(/<br\b[^>]*>|<\/(p|div)>/gi, "\n")).trimEnd(), pictures };
}

/// The right answer and the analysis of a part.
function makeNotes({ answer, analysis, options }) {
    const notes = [["答案", options.length ? letters(answer).join("、") : answer], ["解析", analysis]]
        .flatMap(([title, text]) => text ? [make("b", "", title), makeText(text)] : []);
    return notes.length ? [make("div", "note", ...notes)] : [];
}

/// The address at which a page finds a picture: one on the web, or a file of the client.
function pictureAddress(picture) {
    return picture.startsWith("/") ? `picture:${encodeURI(picture)}` : picture;
}

/// The client shows that it waits until then: large questions take a slow machine its time.
function tellWhenDrawn() { requestAnimationFrame(() => requestAnimationFrame(() => questionDrawn())); }
