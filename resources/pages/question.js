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

/// A text of the question, with its markup. `blank` makes what stands in the place of each blank.
function makeText(html, blank = number => make("u", "number", number)) {
    const parsed = document.createElement("template"); // where nothing takes effect yet
    parsed.innerHTML = (html ?? "").replace(/<内部序号>.*?<\/内部序号>/gs, "<u class=blank></u>")
        .replace(/（\s+）/g, "<span class=gap>$&</span>");
    disarm(parsed.content);
    const text = make("div", "text", parsed.content);
    let count = 0;
    for (const place of text.querySelectorAll(".blank"))
        place.replaceWith(blank(++count));
    for (const media of text.querySelectorAll("audio, video"))
        media.setAttribute("controlslist", "nodownload noplaybackrate");
    return text;
}

/// A question runs no script, and it may not go to an address either: that is how answers are told.
function disarm(content) {
    content.querySelectorAll("meta").forEach(order => order.remove());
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
    const pause = pauses.get(media) ?? 2000;
    pauses.set(media, Math.min(2 * pause, longestPause));
    setTimeout(() => media.isConnected && askAgain(media), pause);
}, true);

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

/// An answer that a student wrote: its text and its pictures. Those given on a computer have markup in them.
function readWritten(answer) {
    const pictures = answer.match(/<img\b[^>]*>/gi) ?? [];
    if (!pictures.length && !/^\s*<(\w+)\b[^]*<\/\1>\s*$/.test(answer))
        return { text: answer, pictures };
    const plain = document.createElement("template");
    plain.innerHTML = answer.replace(/<br\b[^>]*>|<\/(p|div)>/gi, "\n");
    return { text: plain.content.textContent.trimEnd(), pictures };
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
