"use strict";

// What both pages know of a question as the service sends it, and of the texts that its answers travel in.

const alphabet = [..."ABCDEFGHIJKLMNOPQRSTUVWXYZ"];

/// A question's title and its parts: what is answered, each with its id, title, options, answer and analysis.
/// The client reads questions by the same rules.
function readQuestion(item) {
    const question = { title: "", parts: [] };
    const content = item.content ?? [];
    const [title, ...others] = content.slice(content.findIndex(element => element.elementName === "题目"));
    question.title = title?.elementContent ?? "";
    for (const { elementName: name = "", elementContent: text, tqID: id = "" } of others) {
        if (name === "题目")
            break;
        if (name === "子题目")
            question.parts.push({ id, title: text ?? "", options: [] });
        else if (question.parts.length === 0)
            question.parts.push({ id: "", title: "", options: [] });
        const part = question.parts[question.parts.length - 1];
        if (name.startsWith("选项"))
            part.options.push({ letter: name.match(/[A-Z]/)?.[0] ?? alphabet[part.options.length], text });
        else if (name === "答案")
            part.answer = text;
        else if (name === "解析")
            part.analysis = text;
    }
    if (question.parts.length > 1 && item.subQstNum > 0)
        return question;
    // A question without sub-questions is its own only part.
    const part = question.parts.length === 1 ? question.parts[0] : joinParts(question.parts);
    return { title: "", parts: [{ ...part, id: item.origDocID, title: question.title + part.title }] };
}

/// Sub-questions that the service does not count have one written answer between them.
function joinParts(parts) {
    const all = text => parts.map(part => text(part) ?? "").join("");
    const line = ({ letter, text }) => `<div class="listed">${letter}.&nbsp;${text}</div>`;
    return { title: all(part => part.title + part.options.map(line).join("")), options: [],
             answer: all(part => part.answer), analysis: all(part => part.analysis) };
}

/// The letters of a choice: of an answer, or of the text that holds the right one. They go as far as H or the options.
function letters(given, options) {
    const text = given ?? "";
    const start = text.indexOf(">") + 1;
    const end = text.indexOf("</");
    const plain = document.createElement("template");
    plain.innerHTML = 0 < start && start <= end ? text.slice(start, end) : text;
    return alphabet.slice(0, Math.max(8, options.length))
        .filter(letter => plain.content.textContent.toUpperCase().includes(letter));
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

/// The options of a part, each an element of the tag, which knows whether it was chosen and whether it is right.
function makeOptions({ options, answer: rightText }, answer, tag) {
    const right = letters(rightText, options);
    const chosen = letters(answer, options);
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
    const notes = [["答案", options.length ? letters(answer, options).join("、") : answer], ["解析", analysis]]
        .flatMap(([title, text]) => text ? [make("b", "", title), makeText(text)] : []);
    return notes.length ? [make("div", "note", ...notes)] : [];
}

/// The address at which a page finds a picture: one on the web, or a file of the client.
function pictureAddress(picture) {
    return picture.startsWith("/") ? `picture:${encodeURI(picture)}` : picture;
}
