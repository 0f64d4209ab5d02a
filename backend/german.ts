/** What the heart story says, and its structures, in German. */
export const GERMAN: Record<string, string> = {
  'The heart': 'Das Herz',
  'How the heart is built, and how it drives the blood.':
    'Wie das Herz gebaut ist und wie es das Blut antreibt.',

  'Where the heart lies': 'Wo das Herz liegt',
  'The heart lies behind the breastbone, a little to the left, between the lungs.':
    'Das Herz liegt hinter dem Brustbein, etwas links, zwischen den Lungenflügeln.',
  'The breastbone protects the heart.': 'Das Brustbein schützt das Herz.',
  'Where does the heart lie?': 'Wo liegt das Herz?',
  'In the belly': 'Im Bauch',
  'Between the lungs': 'Zwischen den Lungenflügeln',
  'In the neck': 'Im Hals',
  'It lies between the lungs, behind the breastbone.':
    'Es liegt zwischen den Lungenflügeln, hinter dem Brustbein.',

  'The beating heart': 'Das schlagende Herz',
  'About seventy times a minute the heart draws together and drives the blood on.':
    'Etwa siebzigmal in der Minute zieht sich das Herz zusammen und treibt das Blut voran.',
  'Drives the blood through the body.': 'Treibt das Blut durch den Körper.',
  'Takes the blood that comes back.': 'Nimmt das Blut auf, das zurückkommt.',

  'Four chambers': 'Vier Kammern',
  'Cut open, the heart shows two atria above and two ventricles below.':
    'Aufgeschnitten zeigt das Herz oben zwei Vorhöfe und unten zwei Herzkammern.',
  'Lets the blood into the left ventricle, and not back.':
    'Lässt das Blut in die linke Herzkammer, aber nicht zurück.',
  'Does the same on the right.': 'Tut rechts dasselbe.',
  'How many chambers has the heart?': 'Wie viele Innenräume hat das Herz?',
  Two: 'Zwei',
  Three: 'Drei',
  Four: 'Vier',
  'Two atria and two ventricles.': 'Zwei Vorhöfe und zwei Herzkammern.',
  'Choose the mitral valve.': 'Wähle die Mitralklappe.',
  'It lies between the left atrium and the left ventricle.':
    'Sie liegt zwischen dem linken Vorhof und der linken Herzkammer.',

  'The great vessels': 'Die großen Gefäße',
  'Veins bring the blood to the heart, and arteries carry it away.':
    'Venen bringen das Blut zum Herzen, Arterien führen es weg.',
  'The largest artery of the body.': 'Die größte Arterie des Körpers.',
  'Brings the blood from the head and the arms.': 'Bringt das Blut aus Kopf und Armen.',
  'Choose the aortic arch.': 'Wähle den Aortenbogen.',
  'It bends to the left and backwards, and the arteries of head and arms leave it.':
    'Er biegt nach links und hinten; aus ihm gehen die Arterien für Kopf und Arme ab.',

  'Blood in the aorta': 'Das Blut in der Aorta',
  'From the left ventricle the blood rises into the arch and turns down into the body.':
    'Aus der linken Herzkammer steigt das Blut in den Bogen und wendet sich hinab in den Körper.',
  'Which chamber drives the blood into the aorta?': 'Welcher Teil treibt das Blut in die Aorta?',
  'The left ventricle has the strongest wall.': 'Die linke Herzkammer hat die stärkste Wand.',

  'Vessels of its own': 'Eigene Gefäße',
  'The coronary arteries supply the muscle of the heart itself.':
    'Die Herzkranzarterien versorgen den Herzmuskel selbst.',
  'Runs down between the ventricles.': 'Läuft zwischen den Herzkammern hinab.',

  Chambers: 'Kammern',
  'Left ventricle': 'Linke Herzkammer',
  'Right ventricle': 'Rechte Herzkammer',
  'Left atrium': 'Linker Vorhof',
  'Right atrium': 'Rechter Vorhof',
  'Papillary muscles': 'Papillarmuskeln',
  Valves: 'Klappen',
  'Mitral valve': 'Mitralklappe',
  'Tricuspid valve': 'Trikuspidalklappe',
  'Aortic valve': 'Aortenklappe',
  'Pulmonary valve': 'Pulmonalklappe',
  'Coronary vessels': 'Herzkranzgefäße',
  'Right coronary artery': 'Rechte Herzkranzarterie',
  'Anterior interventricular artery': 'Vordere Zwischenkammerarterie',
  'Circumflex artery': 'Umschlingende Arterie',
  'Coronary veins': 'Herzvenen',
  'Fat of the heart': 'Herzfett',
  'Great vessels': 'Große Gefäße',
  'Ascending aorta': 'Aufsteigende Aorta',
  'Aortic arch': 'Aortenbogen',
  'Descending aorta': 'Absteigende Aorta',
  'Pulmonary trunk': 'Lungenarterienstamm',
  'Pulmonary veins': 'Lungenvenen',
  'Superior vena cava': 'Obere Hohlvene',
  'Inferior vena cava': 'Untere Hohlvene',
  Sternum: 'Brustbein',
};
