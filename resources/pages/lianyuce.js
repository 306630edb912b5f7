"use strict";

// The page of one question to answer. The client calls dealData with the question and the answers so far. The page
// tells each new answer by asking to go to an address that holds it; the client stays and keeps the answer.

const reportGap = 100; // milliseconds; the browser drops some of what comes faster for long

const parts = new Map(); // by id: the part's element, and where its picture comes from
const untold = new Map(); // answers by id
let isTelling = false;

function dealData(data) {
    const question = readQuestion(data);
    const page = document.getElementById("question");
    parts.clear();
    page.replaceChildren();
    document.body.classList.toggle("parsed", data.isLookParse === "1");
    scrollTo(0, 0);
    if (!data.content)
        return page.append(make("div", "gone", "这道题已被删除"));

    if (data.wkData?.length) {
        page.append(copy("lesson"));
        page.lastElementChild.onclick = () => showWkList();
    }
    if (data.type)
        page.append(make("span", "kind", data.type));
    if (question.title)
        page.append(makeText(question.title));

    const answers = readPairs(data.myAnswer, question.parts);
    const pictures = readPairs(data.myAnswerPic, question.parts);
    const sources = readPairs(data.myAnswerPicFrom, question.parts);
    for (const part of question.parts) {
        const answer = answers[part.id] ?? "";
        const element = make("section", "part", ...(part.options.length ? makeChoice : makeWritten)(part, answer),
                             ...makeNotes(part));
        parts.set(String(part.id), { element });
        page.append(element);
        if (pictures[part.id])
            saveCanvas(part.id, pictures[part.id], sources[part.id]);
    }
    page.querySelectorAll("textarea, input").forEach(fit);
}

function copy(template) {
    return document.getElementById(template).content.firstElementChild.cloneNode(true);
}

// Answers

function makeChoice({ id, title, options, answer: rightText }, answer) {
    const right = letters(rightText);
    const chosen = letters(answer);
    const isMany = right.length > 1;
    const list = make("div", isMany ? "options many" : "options");
    for (const { letter, text } of options) {
        const option = make("button", "option", make("i", "", letter), makeText(text));
        option.classList.toggle("chosen", chosen.includes(letter));
        option.classList.toggle("right", right.includes(letter));
        option.onclick = () => {
            const isChosen = isMany ? !option.classList.contains("chosen") : true;
            if (!isMany)
                list.querySelector(".chosen")?.classList.remove("chosen");
            option.classList.toggle("chosen", isChosen);
            tell(id, [...list.querySelectorAll(".chosen i")].map(mark => mark.textContent).join());
        };
        list.append(option);
    }
    return [makeText(title), list];
}

function makeWritten({ id, title }, answer) {
    const { text, pictures } = readWritten(answer);
    const blanks = [];
    const question = makeText(title, () => blanks[blanks.push(make("input", "")) - 1]);
    if (!id)
        return [question];

    const field = copy("written");
    const area = field.querySelector("textarea");
    if (blanks.length)
        area.remove();
    const inputs = blanks.length ? blanks : [area];
    // The last blank takes what another client wrote without marks between the blanks.
    const values = blanks.length ? text.split("；") : [text];
    inputs.forEach((input, index) => input.value = values[index] ?? "");
    inputs[inputs.length - 1].value = values.slice(inputs.length - 1).join("；");

    const write = () => {
        const written = inputs.map(input => blanks.length ? input.value.replaceAll("；", ";") : input.value);
        const text = written.some(value => value) ? written.join("；") : "";
        tell(id, pictures.length ? escapeMarkup(text) + pictures.join("") : text);
    };
    for (const input of inputs)
        input.oninput = () => { fit(input); write(); };
    field.prepend(...pictures.map(picture => makeText(picture)));
    field.querySelector(".paper").onclick = () => useCanvasWithQuesID(id, hasDrawing(id) ? "1" : "0");
    field.querySelector(".photo").onclick = () => usePhotoWithQuesID(id);
    field.querySelector(".picture").onclick = () => lookPicWithQuesID(id, parts.get(String(id)).source || "2");
    return [question, field];
}

function escapeMarkup(text) {
    return text.replaceAll("&", "&amp;").replaceAll("<", "&lt;").replaceAll("\n", "<br>");
}

/// A field is as large as what stands in it.
function fit(field) {
    if (field.tagName === "TEXTAREA") {
        field.style.height = "auto";
        field.style.height = `${field.scrollHeight + 2}px`;
    } else {
        const width = [...field.value].reduce((sum, letter) => sum + (letter < "\u2000" ? 0.65 : 1), 1);
        field.style.width = `${Math.max(5, width)}em`;
    }
}

function tell(id, answer) {
    untold.delete(id);
    untold.set(id, answer);
    if (!isTelling)
        tellNext();
}

function tellNext() {
    const [next] = untold;
    isTelling = next !== undefined;
    if (!isTelling)
        return;
    untold.delete(next[0]);
    location.href = `?problem=${encodeURIComponent(next.join())}`;
    setTimeout(tellNext, reportGap);
}

/// For a client that cannot wait: what was not told yet, as ids and answers.
function takeReports() {
    const reports = [...untold];
    untold.clear();
    return reports;
}

// Pictures

/// A picture was drawn (1) or photographed (2) as the answer. A draft may not know which.
function saveCanvas(id, picture, source) {
    const part = parts.get(String(id));
    const button = part?.element.querySelector(".picture");
    if (!button)
        return;
    part.source = source && String(source);
    // The file of an answer keeps its name when the answer changes.
    button.firstElementChild.src = pictureAddress(picture) + (picture.startsWith("/") ? `?${Date.now()}` : "");
    button.hidden = false;
}

/// A picture of unknown origin is drawn on, not replaced.
function hasDrawing(id) {
    const { element, source } = parts.get(String(id));
    return !element.querySelector(".picture").hidden && source !== "2";
}

// What other screens ask of the page

function lookParseFun() { document.body.classList.add("parsed"); }
function hideParseFun() { document.body.classList.remove("parsed"); }
function stopVideo() { document.querySelectorAll("audio, video").forEach(media => media.pause()); }
