namespace Orvane.Dev;

/// <summary>Plays passing effects from a few lasting copies of each, so that the <see cref="DevFight"/> leaves no garbage.</summary>
public sealed class DevEffectPool(SceneObject parent)
{
    private const int Copies = 4;

    private readonly Dictionary<SceneObject, Queue<Copy>> copies = [];

    public void Prepare(SceneObject? template)
    {
        if (!template.Exists() || copies.ContainsKey(template))
            return;
        var holder = new SceneObject(template.Name, parent);
        holder.SetActive(false);
        copies[template] = [];
        for (int i = 0; i < Copies; i++)
            copies[template].Enqueue(Dormant(template.Clone(holder)));
        holder.SetActive(true);
    }

    /// <summary>At the feet of that figure, or on its chest if the effect docks.</summary>
    public void Play(SceneObject? template, SceneObject figure, Vector3 chest)
    {
        if (!template.Exists())
            return;
        Prepare(template);
        var copy = copies[template].Dequeue();
        copies[template].Enqueue(copy);
        copy.Effect.Position = copy.Docks ? chest : figure.Position;
        copy.Effect.LocalRotation = figure.LocalRotation;
        copy.Sound.OrNone()?.Play();
        foreach (var emitter in copy.Emitters)
            emitter.Play();
    }

    private static Copy Dormant(SceneObject effect)
    {
        var copy = new Copy(effect, effect.FindAll<ParticleEmitter>(alsoInactive: true), effect.Get<SoundSource>(),
            effect.Get<KQ_DockingCtrl>().Exists());
        effect.Get<KQ_TimerCtrl>().OrNone()?.Remove();
        copy.Emitters.ForEach(emitter => emitter.PlayWhenShown = false);
        copy.Sound.OrNone()?.PlayWhenShown = false;
        return copy;
    }

    private sealed record Copy(SceneObject Effect, List<ParticleEmitter> Emitters, SoundSource? Sound, bool Docks);
}
