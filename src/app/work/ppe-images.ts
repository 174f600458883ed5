/** The pictures, in `assets/icon/ppe`, of the standard protective equipment that a hazard can require. */
export const ppeImageLookup: Record<string, string> = {
  'Arm Protection': 'arm-protection.svg',
  'Arms & Legs Covered': 'cover-arms-legs.svg',
  'Dust Mask': 'dust-mask.svg',
  'Ear Protection': 'ear-protection.svg',
  'Eye Protection': 'eye-protection.svg',
  'Face Shield': 'face-shield.svg',
  Gloves: 'gloves.svg',
  'Hard Hat': 'hard-hat.svg',
  'Hard Hat with Strap': 'hard-hat-strap.svg',
  'Hi Viz': 'hi-viz.svg',
  Lanyard: 'lanyard.svg',
  Respirator: 'respirator.svg',
  'Safety Boots': 'safety-boots.svg',
  'Safety Harness': 'safety-harness.svg',
  'Welding Mask': 'welding-mask.svg',
};
