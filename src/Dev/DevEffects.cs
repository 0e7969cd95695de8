namespace Orvane.Dev;

/// <summary>Lays effects out in rows with their names, and plays them again and again.</summary>
public sealed class DevEffects : Component
{
    /// <summary>The templates, row by row from the back.</summary>
    public SceneObject[] Effects = [];

    public int Columns = 7;

    /// <summary>Metres from one to the next, across and in depth.</summary>
    public Vector2 Cell = new(4, 5);

    /// <summary>Seconds from one start to the next.</summary>
    public float Period = 1.38f;

    [Needed]
    public Label Caption = null!;

    /// <summary>Where the names go; its origin is the middle of the screen.</summary>
    [Needed]
    public SceneObject Overlay = null!;

    private readonly List<Label> captions = [];
    private float clock;

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        foreach (var (index, effect) in Effects.Index())
        {
            captions.Add(Caption.Owner.Clone(Overlay).Get<Label>()!);
            captions[index].Text = effect.Name;
            captions[index].Owner.SetActive(true);
            if (!effect.Get<KQ_TimerCtrl>().Exists())
                Play(index);
        }
    }

    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        clock += Time.Delta;
        for (int index = 0; index < captions.Count; index++)
        {
            captions[index].Owner.LocalPosition = OnScreen(PlaceOf(index) - Vector3.UnitZ * Cell.Y * 0.38f);
            if (clock >= Period && Effects[index].Get<KQ_TimerCtrl>().Exists())
                Play(index);
        }

        clock %= Period;
    }

    private static Vector3 OnScreen(Vector3 point)
    {
        var share = Camera.Main.OrNull()?.WorldToViewport(point) ?? default;
        return new Vector3(Screen.FromViewport(new Vector2(share.X, share.Y)), 0);
    }

    private Vector3 PlaceOf(int index) =>
        new(
            (index % Columns - (Columns - 1) / 2f) * Cell.X,
            0,
            ((Effects.Length - 1) / Columns / 2f - index / Columns) * Cell.Y
        );

    // What docks on a figure is shown at the height of its chest. All their sounds at once would be mere noise.
    private void Play(int index)
    {
        var effect = Effects[index].Clone(Owner);
        effect.Position = PlaceOf(index) + (effect.Get<KQ_DockingCtrl>().Exists() ? Vector3.UnitY : Vector3.Zero);
        effect.Get<SoundSource>().OrNull()?.Stop();
    }
}
