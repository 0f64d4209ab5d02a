/** What there is to tell about the heart's structures, by their names, in English and German. */
export const DESCRIPTIONS: Record<string, { en: string; de: string }> = {
  'Left ventricle': {
    en: `The left ventricle is the strongest of the heart’s four chambers. It takes in blood rich in oxygen from the left atrium and presses it through the aortic valve into the aorta.
Its wall is about three times as thick as that of the right ventricle, for it drives the blood through the whole body.`,
    de: `Die linke Herzkammer ist der stärkste der vier Innenräume des Herzens. Sie nimmt sauerstoffreiches Blut aus dem linken Vorhof auf und presst es durch die Aortenklappe in die Aorta.
Ihre Wand ist etwa dreimal so dick wie die der rechten Herzkammer, denn sie treibt das Blut durch den ganzen Körper.`,
  },
  'Right ventricle': {
    en: `The right ventricle lies in front, right behind the breastbone. It sends blood poor in oxygen through the pulmonary trunk to the lungs.
The way there is short and the pressure low, so that a thin wall is enough.`,
    de: `Die rechte Herzkammer liegt vorne, gleich hinter dem Brustbein. Sie schickt sauerstoffarmes Blut durch den Lungenarterienstamm in die Lungen.
Der Weg dorthin ist kurz und der Druck gering, sodass eine dünne Wand genügt.`,
  },
  'Left atrium': {
    en: `The left atrium forms the back of the heart. Four pulmonary veins bring it fresh blood from the lungs, which it passes on through the mitral valve.`,
    de: `Der linke Vorhof bildet die Rückseite des Herzens. Vier Lungenvenen bringen ihm frisches Blut aus den Lungen, das er durch die Mitralklappe weitergibt.`,
  },
  'Right atrium': {
    en: `The right atrium collects the blood that comes back from the body through the two venae cavae, and from the heart’s own wall.
In its upper wall sits the sinus node, the pacemaker that starts every beat.`,
    de: `Der rechte Vorhof sammelt das Blut, das durch die beiden Hohlvenen aus dem Körper und aus der Herzwand selbst zurückkommt.
In seiner oberen Wand sitzt der Sinusknoten, der Taktgeber jedes Herzschlags.`,
  },
  'Papillary muscles': {
    en: `The papillary muscles rise from the walls of the ventricles. Fine strings run from them to the valves and hold the flaps, so that these don’t turn over into the atria when the ventricles draw together.`,
    de: `Die Papillarmuskeln erheben sich aus den Wänden der Herzkammern. Feine Sehnenfäden ziehen von ihnen zu den Klappen und halten deren Segel, damit sie nicht in die Vorhöfe umschlagen, wenn sich die Kammern zusammenziehen.`,
  },
  'Mitral valve': {
    en: `The mitral valve lies between the left atrium and the left ventricle. It has two flaps, and its name from the bishop’s hat that it resembles.`,
    de: `Die Mitralklappe liegt zwischen dem linken Vorhof und der linken Herzkammer. Sie hat zwei Segel und ihren Namen von der Bischofsmütze, der sie gleicht.`,
  },
  'Tricuspid valve': {
    en: `The tricuspid valve lies between the right atrium and the right ventricle, and has three flaps. It falls shut together with the mitral valve: this is the first of the two heart sounds.`,
    de: `Die Trikuspidalklappe liegt zwischen dem rechten Vorhof und der rechten Herzkammer und hat drei Segel. Sie fällt zugleich mit der Mitralklappe zu: Das ist der erste der beiden Herztöne.`,
  },
  'Aortic valve': {
    en: `The aortic valve stands at the way out of the left ventricle. Three pockets fill with the blood that wants to flow back, and close the way.`,
    de: `Die Aortenklappe steht am Ausgang der linken Herzkammer. Drei Taschen füllen sich mit dem Blut, das zurückströmen will, und verschließen den Weg.`,
  },
  'Pulmonary valve': {
    en: `The pulmonary valve stands at the way out of the right ventricle. It falls shut together with the aortic valve: this is the second heart sound.`,
    de: `Die Pulmonalklappe steht am Ausgang der rechten Herzkammer. Sie fällt zugleich mit der Aortenklappe zu: Das ist der zweite Herzton.`,
  },
  'Right coronary artery': {
    en: `The right coronary artery runs in the furrow between the right atrium and the right ventricle. In most people it also supplies the sinus node.`,
    de: `Die rechte Herzkranzarterie läuft in der Furche zwischen dem rechten Vorhof und der rechten Herzkammer. Bei den meisten Menschen versorgt sie auch den Sinusknoten.`,
  },
  'Anterior interventricular artery': {
    en: `This branch of the left coronary artery runs down between the ventricles to the tip of the heart. It supplies the front of the left ventricle and most of the wall between the two.`,
    de: `Dieser Ast der linken Herzkranzarterie läuft zwischen den Herzkammern zur Herzspitze hinab. Er versorgt die Vorderseite der linken Herzkammer und den größten Teil der Wand zwischen beiden.`,
  },
  'Circumflex artery': {
    en: `The circumflex artery bends around the left side of the heart to its back, and supplies the side wall of the left ventricle.`,
    de: `Die umschlingende Arterie biegt um die linke Seite des Herzens nach hinten und versorgt die Seitenwand der linken Herzkammer.`,
  },
  'Coronary veins': {
    en: `The coronary veins run beside the arteries and bring the used blood of the heart’s muscle straight into the right atrium.`,
    de: `Die Herzvenen laufen neben den Arterien und führen das verbrauchte Blut des Herzmuskels geradewegs in den rechten Vorhof.`,
  },
  'Fat of the heart': {
    en: `Fat fills the furrows of the heart. The coronary vessels lie in it as in a cushion.`,
    de: `Fett füllt die Furchen des Herzens. Die Herzkranzgefäße liegen darin wie in einem Polster.`,
  },
  'Ascending aorta': {
    en: `The aorta begins at the left ventricle and rises for about five centimetres. Its first branches are the two coronary arteries.`,
    de: `Die Aorta beginnt an der linken Herzkammer und steigt etwa fünf Zentimeter weit auf. Ihre ersten Äste sind die beiden Herzkranzarterien.`,
  },
  'Aortic arch': {
    en: `The arch leads the aorta over the left bronchus to the back. Three arteries leave it, for the head and the arms.
Its wall feels the pressure of the blood and reports it to the brain.`,
    de: `Der Bogen führt die Aorta über den linken Hauptbronchus nach hinten. Aus ihm gehen drei Arterien für den Kopf und die Arme ab.
Seine Wand spürt den Blutdruck und meldet ihn dem Gehirn.`,
  },
  'Descending aorta': {
    en: `The descending aorta runs down in front of the spine, through the diaphragm and into the belly, where it divides into the arteries of the legs.`,
    de: `Die absteigende Aorta läuft vor der Wirbelsäule hinab, durch das Zwerchfell und in den Bauch, wo sie sich in die Arterien der Beine teilt.`,
  },
  'Pulmonary trunk': {
    en: `The pulmonary trunk carries blood from the right ventricle to the lungs. It is an artery, for it leads away from the heart, although its blood is poor in oxygen.`,
    de: `Der Lungenarterienstamm führt Blut aus der rechten Herzkammer in die Lungen. Er ist eine Arterie, denn er führt vom Herzen weg, obwohl sein Blut arm an Sauerstoff ist.`,
  },
  'Pulmonary veins': {
    en: `Four pulmonary veins, two from each lung, bring blood rich in oxygen to the left atrium.`,
    de: `Vier Lungenvenen, zwei aus jeder Lunge, bringen sauerstoffreiches Blut zum linken Vorhof.`,
  },
  'Superior vena cava': {
    en: `The superior vena cava brings the blood of the head, the arms and the chest to the right atrium. It has no valves.`,
    de: `Die obere Hohlvene bringt das Blut aus Kopf, Armen und Brust zum rechten Vorhof. Sie hat keine Klappen.`,
  },
  'Inferior vena cava': {
    en: `The inferior vena cava is the widest vein of the body. It brings the blood of the belly and the legs to the right atrium.`,
    de: `Die untere Hohlvene ist die weiteste Vene des Körpers. Sie bringt das Blut aus Bauch und Beinen zum rechten Vorhof.`,
  },
  Sternum: {
    en: `The breastbone closes the cage of the ribs in front. When one presses on its lower half, the heart lies right below the hand.`,
    de: `Das Brustbein schließt den Brustkorb nach vorne ab. Wer auf seine untere Hälfte drückt, hat das Herz genau unter der Hand.`,
  },
};
