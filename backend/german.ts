import { GERMAN_NAMES } from './german-names';

/** Legends, layers and captions stay English: the text beside them tells what they say. */
const COLORS = 'Rot steht für Blut mit viel Sauerstoff, Blau für Blut mit wenig.';

/** What the sample stories say, and their structures, in German. */
export const GERMAN: Record<string, string> = {
  'Human body': 'Der menschliche Körper',
  'The male body with its bones, muscles, organs, vessels and nerves.':
    'Der männliche Körper mit seinen Knochen, Muskeln, Organen, Gefäßen und Nerven.',
  'Turn the body, and choose a structure to learn its name.':
    'Drehe den Körper und wähle eine Struktur, um ihren Namen zu erfahren.',

  'The heart': 'Das Herz',
  'How the heart is built, and how it drives the blood.':
    'Wie das Herz gebaut ist und wie es das Blut antreibt.',

  'The beating heart': 'Das schlagende Herz',
  'About seventy times a minute the heart draws together and drives the blood on.':
    'Etwa siebzigmal in der Minute zieht sich das Herz zusammen und treibt das Blut voran.',
  'First the two **atria** fill the ventricles, then the two **ventricles** press the blood into the arteries. Between two beats the heart rests and fills again.': `Zuerst füllen die beiden **Vorhöfe** die Herzkammern, dann pressen die beiden **Herzkammern** das Blut in die Arterien. Zwischen zwei Schlägen ruht das Herz und füllt sich wieder. ${COLORS}`,
  'Drives the blood through the body.': 'Treibt das Blut durch den Körper.',
  'Takes the blood that comes back.': 'Nimmt das Blut auf, das zurückkommt.',
  'Feel your own heart: lay two fingers on the inside of your wrist, below the thumb. Count the beats for **30 seconds**, and double them.':
    'Spüre dein eigenes Herz: Lege zwei Finger auf die Innenseite des Handgelenks, unterhalb des Daumens. Zähle die Schläge **30 Sekunden** lang und verdopple sie.',

  'Where the heart lies': 'Wo das Herz liegt',
  'The heart lies behind the breastbone, a little to the left, between the lungs.':
    'Das Herz liegt hinter dem Brustbein, etwas links, zwischen den Lungenflügeln.',
  'It is about as large as a fist and weighs some **300 grams**. Its tip points forwards, down and to the left: there one feels it beat. Choose **Layers** in the menu and slide them away to open the chest.':
    'Es ist etwa so groß wie eine Faust und wiegt rund **300 Gramm**. Seine Spitze zeigt nach vorn, nach unten und nach links: Dort spürt man es schlagen. Wähle im Menü **Layers** und schiebe die Schichten weg, um die Brust zu öffnen: Muskeln, Rippen und Lungen.',
  'The breastbone protects the heart.': 'Das Brustbein schützt das Herz.',

  'Four chambers': 'Vier Kammern',
  'Cut open, the heart shows two atria above and two ventricles below.':
    'Aufgeschnitten zeigt das Herz oben zwei Vorhöfe und unten zwei Herzkammern.',
  'The wall of the left ventricle is the thickest: it has the longest way to serve. **Valves** between the chambers open one way only; fine strings keep them from turning over.':
    'Die Wand der linken Herzkammer ist am dicksten: Von hier hat das Blut den weitesten Weg. **Klappen** zwischen Vorhöfen und Herzkammern öffnen sich nur in eine Richtung; feine Sehnenfäden halten sie fest, damit sie nicht umschlagen.',
  'Lets the blood into the left ventricle, and not back.':
    'Lässt das Blut in die linke Herzkammer, aber nicht zurück.',
  'Lets the blood into the right ventricle, and not back.':
    'Lässt das Blut in die rechte Herzkammer, aber nicht zurück.',
  'How many chambers has the heart?': 'Wie viele Innenräume hat das Herz?',
  Two: 'Zwei',
  Three: 'Drei',
  Four: 'Vier',
  'Two atria and two ventricles.': 'Zwei Vorhöfe und zwei Herzkammern.',

  'The great vessels': 'Die großen Gefäße',
  'Two great arteries carry the blood away, six great veins bring it back.':
    'Zwei große Arterien führen das Blut weg, sechs große Venen bringen es zurück.',
  'Choose **Layers** in the menu and slide them away: the **muscle** fades first, then the **veins**, until only the arteries are left.': `Wähle im Menü **Layers** und schiebe die Schichten weg: Zuerst verblasst der **Herzmuskel**, dann verblassen die **Venen**, bis nur noch die Arterien übrig sind. ${COLORS}`,
  'The largest artery of the body.': 'Die größte Arterie des Körpers.',
  'Brings the blood from the head and the arms.': 'Bringt das Blut aus Kopf und Armen.',

  'Blood in the aorta': 'Das Blut in der Aorta',
  'With each beat the left ventricle presses a small cup of blood into the aorta.':
    'Mit jedem Schlag presst die linke Herzkammer eine kleine Tasse Blut in die Aorta.',
  'It is rich in **oxygen**, and leaves the heart at the pace of a brisk walk. The wall of the aorta gives way and springs back, which keeps the blood flowing between two beats.':
    'Dieses Blut ist reich an **Sauerstoff** und verlässt das Herz so schnell, wie man zügig geht. Die Wand der Aorta dehnt sich und federt zurück: So fließt das Blut auch zwischen zwei Schlägen weiter.',

  'Vessels of its own': 'Eigene Gefäße',
  'The coronary arteries supply the muscle of the heart itself.':
    'Die Herzkranzarterien versorgen den Herzmuskel selbst.',
  'They leave the aorta right above its valve and run in the furrows between the chambers, bedded in fat. When one of them closes, the muscle behind it gets no blood: a **heart attack**.':
    'Sie gehen gleich über der Aortenklappe von der Aorta ab und laufen in den Furchen zwischen den Vorhöfen und Herzkammern, in Fett gebettet. Verschließt sich eine von ihnen, bekommt der Muskel dahinter kein Blut: ein **Herzinfarkt**. Die Bilder zeigen eine gesunde Arterie, eine verengte und eine verschlossene.',
  'Runs down between the ventricles.': 'Läuft zwischen den Herzkammern hinab.',
  'Name the numbered parts of the heart.': 'Benenne die nummerierten Teile des Herzens.',
  Aorta: 'Aorta',
  'The pulmonary trunk carries blood to the lungs.':
    'Der Lungenarterienstamm führt Blut in die Lungen.',
  'More heart attacks begin in the artery at the front, between the ventricles, than in any other. Choose it.':
    'In der Arterie, die vorne zwischen den Herzkammern liegt, beginnen mehr Herzinfarkte als in jeder anderen. Wähle sie.',
  'The anterior interventricular artery feeds the front of the heart and most of the wall between the ventricles.':
    'Der vordere Zwischenkammerast versorgt die Vorderseite des Herzens und den größten Teil der Wand zwischen den Herzkammern.',

  ...GERMAN_NAMES,
};
