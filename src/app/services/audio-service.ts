import { Injectable } from '@angular/core';

/** Short sounds by key, loaded before they are needed. */
@Injectable({ providedIn: 'root' })
export class AudioService {
  private readonly sounds = new Map<string, { source: string; audio: HTMLAudioElement }>();

  preload(key: string, source: string): void {
    if (this.sounds.get(key)?.source !== source) {
      this.sounds.set(key, { source, audio: new Audio(source) });
    }
  }

  /** From its start. A sound that cannot be played disturbs nobody. */
  async play(key: string): Promise<void> {
    const audio = this.sounds.get(key)?.audio;
    if (!audio) return;
    if (audio.error) audio.load();
    audio.currentTime = 0;
    await audio.play().catch(() => undefined);
  }
}
