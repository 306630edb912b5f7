"use strict";

const formulaParts = [
    "mfrac", "msqrt", "mroot", "msup", "msub", "msubsup", "mover", "munder", "munderover", "mmultiscripts", "mtable",
    "mfenced", "menclose",
];

/// A blank ends its formula. Within a part, which would fall apart, it is put among words: there it may stand.
function keepBlanksInParts(html) {
    let depth = 0;
    const found = new RegExp(`<(/?)(${formulaParts.join("|")})\\b|<u class=blank></u>`, "gi");
    return html.replace(found, (text, end, part) => {
        if (part)
            depth += end ? -1 : 1;
        return part || depth < 1 ? text : `<mtext>${text}</mtext>`;
    });
}

/// Behind a blank, a picture or coloured letters, the browser takes the rest of a formula for words.
function continueFormulas(content) {
    for (const part of content.querySelectorAll(`:is(${formulaParts}, mi, mn, mo):not(math *)`))
        part.outerHTML = `<math>${part.outerHTML}</math>`;
}

/// The browser draws formulas, but not all that editors write, and never on two lines.
function completeFormulas(content) {
    const make = (name, ...parts) => {
        const element = document.createElementNS("http://www.w3.org/1998/Math/MathML", name);
        element.append(...parts);
        return element;
    };
    const sign = text => text ? [make("mo", text)] : [];
    const is = (part, pattern) => pattern.test(part?.textContent.trim());

    for (const note of content.querySelectorAll("annotation, annotation-xml"))
        note.remove();
    for (const part of content.querySelectorAll("math, math *"))
        for (const words of [...part.childNodes]) // not seen by themselves among the parts
            if (words instanceof Text && /[^\s\p{Cf}]/u.test(words.data) && !part.closest("mi, mn, mo, ms, mtext"))
                words.replaceWith(make("mtext", words.data));
    // A web page that drew its formulas left each beside its drawing, cut off, for those who hear the page. What stands
    // beside a whole paragraph is a drawing of its own.
    for (const drawn of content.querySelectorAll("[aria-hidden=true]:not(img)")) {
        const formulas = [drawn.previousElementSibling, drawn.nextElementSibling]
            .filter(other => other?.querySelector(":not(p) > math"));
        if (formulas.length)
            drawn.remove();
        for (const formula of formulas)
            if (formula.matches("[style*=clip]")) { // others are seen, or hidden on purpose
                formula.hidden = false;
                formula.removeAttribute("style");
            }
    }
    for (const room of content.querySelectorAll("mpadded[width^='+']")) // it would be only that wide
        room.replaceWith(make("mrow", ...room.childNodes));
    for (const cell of content.querySelectorAll("mtd")) {
        const sides = cell.closest("[columnalign]")?.getAttribute("columnalign").split(" ") ?? [];
        const row = make("mrow", ...cell.childNodes);
        const column = [...cell.parentNode.children].indexOf(cell);
        row.setAttribute("class", sides[Math.min(column, sides.length - 1)] ?? "");
        cell.append(row);
    }
    for (const old of [...content.querySelectorAll("mfenced")].reverse()) {
        const given = (name, usual) => old.getAttribute(name)?.trim() ?? usual;
        const between = given("separators", ",");
        const inner = [...old.children].flatMap((part, i) =>
            [...sign(i ? between[Math.min(i, between.length) - 1] : ""), part]);
        old.replaceWith(make("mrow", ...sign(given("open", "(")), ...inner, ...sign(given("close", ")"))));
    }
    for (const words of content.querySelectorAll("mtext"))
        if (words.childElementCount) { // else each stands on a line of its own
            const line = document.createElement("span");
            line.append(...words.childNodes);
            words.append(line);
        }
    for (const power of content.querySelectorAll("msup")) // the font has these raised
        if (is(power.lastElementChild, /^[′″]+$/))
            power.replaceWith(make("mrow", ...power.childNodes));
    for (const root of content.querySelectorAll("menclose[notation~=radical]"))
        root.replaceWith(make("msqrt", ...root.childNodes));

    for (const line of content.querySelectorAll("mover, munder")) // else it is over one letter of many
        if (is(line.lastElementChild, /^[¯‾_\u0305\u0332]$/) && line.firstElementChild.textContent.trim().length > 1) {
            const lined = make("menclose", line.firstElementChild);
            lined.setAttribute("notation", line.matches("mover") ? "top" : "bottom");
            line.replaceWith(lined);
        }

    // Brackets become as high as their row, so they get one of their own. With a power, it is what has the power.
    const openings = new Map([[")", /^[([]$/], ["]", /^[([]$/], ["}", /^{$/], ["|", /^\|$/]]);
    for (const close of content.querySelectorAll("mo")) {
        const opening = openings.get(close.textContent.trim());
        if (!opening)
            continue;
        const end = close.parentNode.matches("msup, msub, msubsup") ? close.parentNode : close;
        const parts = [...end.parentNode.children];
        const before = parts.slice(0, parts.indexOf(end));
        const open = before.findLastIndex(part => is(part, opening));
        if (open < 0 || open === before.length - 1)
            continue;
        const row = make("mrow");
        close.replaceWith(row);
        row.append(...before.slice(open), close);
    }

    const usual = new Map([["-", "−"], ["\u20d7", "→"]]);
    for (const part of content.querySelectorAll("mo")) {
        const text = part.textContent.trim();
        if (usual.has(text))
            part.textContent = usual.get(text);
        if (/^[-−+±]$/.test(text) && /^\|$|[(\[{=<>,，]$/.test(part.previousElementSibling?.textContent))
            part.setAttribute("form", "prefix");
        if (text === ".") // of a number
            ["lspace", "rspace"].forEach(side => part.setAttribute(side, 0));
        const isOver = part.parentNode.matches("munder, mover, munderover");
        const isBesideHigh = part.parentNode.querySelector("mfrac, mtable, munderover") && !/[↑↓]/.test(text);
        if (isOver && text === "=") // of a reaction
            part.setAttribute("stretchy", "true");
        else if (!isBesideHigh && !isOver)
            part.setAttribute("stretchy", "false");
    }

    for (const formula of content.querySelectorAll("math")) {
        formula.setAttribute("displaystyle", "true");
        formula.removeAttribute("display");
        let row = formula;
        while (row.children.length === 1 && row.firstElementChild.matches("mrow, mstyle, semantics"))
            row = row.firstElementChild;
        const parts = [...row.children];
        const isShort = formula.textContent.length < 20 && !formula.querySelector(".blank");
        if (isShort || parts.some(part => is(part, /^[|{}]$/)))
            continue;
        let line = formula; // each sign between two parts may begin a new one
        parts.forEach((part, i) => {
            if (i && is(part, /^[=+−×÷<>≤≥≠⇒→]$/) && !parts[i - 1].matches("mo")) {
                part.setAttribute("form", "infix");
                line.after(line = formula.cloneNode());
            }
            if (line !== formula)
                line.append(part);
        });
    }
}
