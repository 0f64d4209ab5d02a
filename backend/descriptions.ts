/**
 * What there is to tell about the heart and the other organs, by their names, in English and in the languages that it is
 * translated into. Where both sides have the same organ, its name does without "Right" and "Left".
 */
export const DESCRIPTIONS: Record<string, { en: string; [language: string]: string }> = {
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
  'cerebral hemisphere': {
    en: `The cerebral hemisphere is one half of the brain that thinks, remembers and feels. Its folds make room for a surface as large as a pillowcase.
Each half mostly moves the other side of the body.`,
    de: `Die Großhirnhälfte ist eine der beiden Hälften des Gehirns, mit denen wir denken, uns erinnern und fühlen. Ihre Windungen schaffen Platz für eine Oberfläche, so groß wie ein Kopfkissen.
Jede Hälfte bewegt vor allem die andere Seite des Körpers.`,
  },
  Cerebellum: {
    en: `The cerebellum lies below the back of the brain. It keeps the balance and makes movements smooth.`,
    de: `Das Kleinhirn liegt unter dem hinteren Teil des Großhirns. Es hält das Gleichgewicht und macht Bewegungen flüssig.`,
  },
  Brainstem: {
    en: `The brainstem joins the brain to the spinal cord. It keeps breath and heartbeat going, also during sleep.`,
    de: `Der Hirnstamm verbindet das Gehirn mit dem Rückenmark. Er hält Atmung und Herzschlag in Gang, auch im Schlaf.`,
  },
  'Spinal cord': {
    en: `The spinal cord runs in the canal of the spine and carries messages between the brain and the body. Quick reflexes it answers by itself.`,
    de: `Das Rückenmark läuft im Kanal der Wirbelsäule und trägt Nachrichten zwischen Gehirn und Körper. Schnelle Reflexe beantwortet es selbst.`,
  },
  eyeball: {
    en: `The eyeball gathers light on the retina at its back, which turns it into signals for the brain.`,
    de: `Der Augapfel sammelt das Licht auf der Netzhaut an seiner Rückseite, die es in Signale für das Gehirn verwandelt.`,
  },
  'optic nerve': {
    en: `The optic nerve carries what the eye sees to the brain. Half of its fibres cross to the other side on the way.`,
    de: `Der Sehnerv trägt zum Gehirn, was das Auge sieht. Die Hälfte seiner Fasern wechselt unterwegs die Seite.`,
  },
  'sciatic nerve': {
    en: `The sciatic nerve is the thickest nerve of the body. It runs down the back of the thigh and moves the calf and the foot.`,
    de: `Der Ischiasnerv ist der dickste Nerv des Körpers. Er läuft an der Rückseite des Oberschenkels hinab und bewegt Wade und Fuß.`,
  },
  Skull: {
    en: `The skull protects the brain and gives the face its shape. It grows together from 22 bones.`,
    de: `Der Schädel schützt das Gehirn und gibt dem Gesicht seine Form. Er wächst aus 22 Knochen zusammen.`,
  },
  Mandible: {
    en: `The lower jaw is the only bone of the skull that moves freely. It hinges in front of the ears.`,
    de: `Der Unterkiefer ist der einzige frei bewegliche Knochen des Schädels. Sein Gelenk liegt vor dem Ohr.`,
  },
  'Nasal cavity': {
    en: `The nasal cavity warms, moistens and cleans the air on its way to the lungs. In its roof lies the sense of smell.`,
    de: `Die Nasenhöhle wärmt, befeuchtet und reinigt die Luft auf ihrem Weg in die Lungen. In ihrem Dach sitzt der Geruchssinn.`,
  },
  Larynx: {
    en: `The larynx holds the vocal folds, which make the voice. A lid closes it when we swallow.`,
    de: `Der Kehlkopf enthält die Stimmlippen, die die Stimme erzeugen. Beim Schlucken verschließt ihn ein Deckel.`,
  },
  Trachea: {
    en: `The windpipe leads the air to the lungs. Rings of cartilage keep it open.`,
    de: `Die Luftröhre führt die Luft zu den Lungen. Spangen aus Knorpel halten sie offen.`,
  },
  Bronchi: {
    en: `The bronchi branch from the windpipe into both lungs, more than twenty times over, down to the finest airways.`,
    de: `Die Bronchien verzweigen sich von der Luftröhre in beide Lungen, über zwanzigmal, bis zu den feinsten Luftwegen.`,
  },
  'Superior lobe of right lung': {
    en: `The upper lobe of the right lung reaches above the collar bone. The right lung has three lobes, for the heart leaves it more room.`,
    de: `Der Oberlappen der rechten Lunge reicht bis über das Schlüsselbein. Die rechte Lunge hat drei Lappen, denn das Herz lässt ihr mehr Platz.`,
  },
  'Middle lobe of right lung': {
    en: `The middle lobe is the smallest one of the right lung, and lies in front beside the heart. The left lung has none.`,
    de: `Der Mittellappen ist der kleinste der rechten Lunge und liegt vorne neben dem Herzen. Die linke Lunge hat keinen.`,
  },
  'Inferior lobe of right lung': {
    en: `The lower lobe of the right lung rests on the diaphragm, which draws it down with every breath.`,
    de: `Der Unterlappen der rechten Lunge ruht auf dem Zwerchfell, das ihn bei jedem Atemzug nach unten zieht.`,
  },
  'Superior lobe of left lung': {
    en: `The upper lobe of the left lung has a notch in front, where the heart lies.`,
    de: `Der Oberlappen der linken Lunge hat vorne eine Einbuchtung, in der das Herz liegt.`,
  },
  'Inferior lobe of left lung': {
    en: `The lower lobe of the left lung fills the back of the chest. In its air sacs, blood takes in oxygen and gives off carbon dioxide.`,
    de: `Der Unterlappen der linken Lunge füllt den hinteren Brustraum. In seinen Lungenbläschen nimmt das Blut Sauerstoff auf und gibt Kohlendioxid ab.`,
  },
  Diaphragm: {
    en: `The diaphragm parts the chest from the belly. When it draws together, it flattens, and air flows into the lungs.`,
    de: `Das Zwerchfell trennt die Brust vom Bauch. Zieht es sich zusammen, wird es flach, und Luft strömt in die Lungen.`,
  },
  Tongue: {
    en: `The tongue is a bundle of muscles that can move every way. It tastes, turns the food over and shapes our words.`,
    de: `Die Zunge ist ein Bündel von Muskeln, das sich in alle Richtungen bewegen kann. Sie schmeckt, wendet die Speisen und formt unsere Wörter.`,
  },
  Pharynx: {
    en: `In the throat, the ways of food and air cross. Its muscles press each bite down to the gullet.`,
    de: `Im Rachen kreuzen sich die Wege von Nahrung und Luft. Seine Muskeln drücken jeden Bissen in die Speiseröhre.`,
  },
  Oesophagus: {
    en: `The gullet carries food from the throat to the stomach, in waves that work even upside down.`,
    de: `Die Speiseröhre befördert die Nahrung vom Rachen in den Magen, in Wellen, die selbst kopfüber wirken.`,
  },
  Stomach: {
    en: `The stomach kneads the food and mixes it with acid. After a few hours it passes the pulp on to the gut.`,
    de: `Der Magen knetet die Nahrung und vermischt sie mit Säure. Nach einigen Stunden gibt er den Brei an den Darm weiter.`,
  },
  Liver: {
    en: `The liver is the largest gland of the body. It stores sugar, makes bile and takes poisons out of the blood.`,
    de: `Die Leber ist die größte Drüse des Körpers. Sie speichert Zucker, bildet Galle und nimmt Gifte aus dem Blut.`,
  },
  Gallbladder: {
    en: `The gallbladder keeps the liver’s bile until a meal needs it to digest fat.`,
    de: `Die Gallenblase bewahrt die Galle der Leber auf, bis eine Mahlzeit sie zum Verdauen von Fett braucht.`,
  },
  Pancreas: {
    en: `The pancreas gives juices to the gut that take food apart, and insulin to the blood, which lowers its sugar.`,
    de: `Die Bauchspeicheldrüse gibt dem Darm Säfte, die die Nahrung zerlegen, und dem Blut Insulin, das dessen Zucker senkt.`,
  },
  Duodenum: {
    en: `The duodenum is the first part of the small intestine. Here bile and the juices of the pancreas meet the food.`,
    de: `Der Zwölffingerdarm ist der erste Teil des Dünndarms. Hier treffen Galle und Bauchspeichel auf die Nahrung.`,
  },
  'Small intestine': {
    en: `The small intestine is several metres long. Through its wall, what nourishes us passes into the blood.`,
    de: `Der Dünndarm ist mehrere Meter lang. Durch seine Wand geht ins Blut über, was uns nährt.`,
  },
  'Large intestine': {
    en: `The large intestine frames the small one. It takes water out of what is left of the food, with the help of countless bacteria.`,
    de: `Der Dickdarm umrahmt den Dünndarm. Er entzieht den Resten der Nahrung das Wasser, mit der Hilfe unzähliger Bakterien.`,
  },
  'Vermiform appendix': {
    en: `The appendix hangs from the beginning of the large intestine. It belongs to the defences of the body, and hurts when it is inflamed.`,
    de: `Der Wurmfortsatz hängt am Anfang des Dickdarms. Er gehört zur Abwehr des Körpers und schmerzt, wenn er sich entzündet.`,
  },
  Spleen: {
    en: `The spleen takes old blood cells out of the blood, and keeps defenders ready against germs.`,
    de: `Die Milz nimmt alte Blutzellen aus dem Blut und hält Abwehrzellen gegen Keime bereit.`,
  },
  kidney: {
    en: `The kidney cleans the blood and makes urine from what the body doesn’t need. All of the blood passes through many times a day.`,
    de: `Die Niere reinigt das Blut und macht Harn aus dem, was der Körper nicht braucht. Das ganze Blut fließt viele Male am Tag hindurch.`,
  },
  ureter: {
    en: `The ureter leads urine from the kidney to the bladder, drop by drop.`,
    de: `Der Harnleiter führt den Harn von der Niere zur Blase, Tropfen für Tropfen.`,
  },
  'Urinary bladder': {
    en: `The bladder gathers urine. It stretches as it fills, and reports when it is time.`,
    de: `Die Harnblase sammelt den Harn. Sie dehnt sich beim Füllen und meldet, wenn es Zeit ist.`,
  },
  Prostate: {
    en: `The prostate lies below the bladder around the urethra. It makes part of the fluid in which sperm swim.`,
    de: `Die Prostata liegt unter der Harnblase um die Harnröhre. Sie bildet einen Teil der Flüssigkeit, in der die Samenzellen schwimmen.`,
  },
  'Thyroid gland': {
    en: `The thyroid gland lies like a butterfly in front of the windpipe. Its hormones set how fast the body uses energy.`,
    de: `Die Schilddrüse liegt wie ein Schmetterling vor der Luftröhre. Ihre Hormone bestimmen, wie schnell der Körper Energie verbraucht.`,
  },
  'adrenal gland': {
    en: `The adrenal gland sits on top of the kidney. In danger it gives off adrenaline, which makes the heart beat faster.`,
    de: `Die Nebenniere sitzt oben auf der Niere. Bei Gefahr schüttet sie Adrenalin aus, das das Herz schneller schlagen lässt.`,
  },
  Skin: {
    en: `The skin is the largest organ. It keeps water in and germs out, cools the body and feels each touch.`,
    de: `Die Haut ist das größte Organ. Sie hält Wasser drinnen und Keime draußen, kühlt den Körper und spürt jede Berührung.`,
  },
};
