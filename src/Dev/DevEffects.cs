namespace Orvane.Dev;

/// <summary>Shows effects in rows, with their names, and plays them again and again. Used by "dev_effects".</summary>
public sealed class DevEffects : Component
{
    // Distance from an effect to its name, as a share of the distance between two rows.
    private const float CaptionShift = 0.38f;

    /// <summary>The templates of the effects, row by row, beginning with the row at the back.</summary>
    public SceneObject[] Effects = [];

    public int Columns = 7;

    /// <summary>Distance between neighbouring effects in metres: X from left to right, Y from front to back.</summary>
    public Vector2 Cell = new(4, 5);

    /// <summary>Seconds after which all effects start again.</summary>
    public float Period = 1.38f;

    /// <summary>The label that is copied for the name of each effect.</summary>
    [Needed]
    public Label Caption = null!;

    /// <summary>Contains the names. Its position is the middle of the screen.</summary>
    [Needed]
    public SceneObject Overlay = null!;

    private readonly List<Label> captions = [];
    private float secondsSinceStart;

    /// <summary>Creates the names and starts all effects.</summary>
    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        for (int index = 0; index < Effects.Length; index++)
        {
            var effect = Effects[index];
            var caption = Caption.Owner.Clone(Overlay).Get<Label>()!;
            caption.Text = effect.Name;
            caption.Owner.SetActive(true);
            captions.Add(caption);

            // An effect without a timer never ends, so it is started only once.
            if (!HasEnd(effect))
                Play(index);
        }
    }

    /// <summary>Keeps the names below their effects, and starts the effects again when the time is over.</summary>
    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        secondsSinceStart += Time.Delta;
        for (int index = 0; index < captions.Count; index++)
        {
            var placeOfCaption = PlaceOf(index) - Vector3.UnitZ * Cell.Y * CaptionShift;
            captions[index].Owner.LocalPosition = OnScreen(placeOfCaption);
            if (secondsSinceStart >= Period && HasEnd(Effects[index]))
                Play(index);
        }

        secondsSinceStart %= Period;
    }

    private static bool HasEnd(SceneObject effect) => effect.Get<KQ_TimerCtrl>().Exists();

    /// <summary>Returns the position in the interface at which the main camera shows a point of the scene.</summary>
    private static Vector3 OnScreen(Vector3 point)
    {
        var viewportPoint = Camera.Main.OrNull()?.WorldToViewport(point) ?? default;
        return new Vector3(Screen.FromViewport(new Vector2(viewportPoint.X, viewportPoint.Y)), 0);
    }

    /// <summary>Returns the place of an effect. The rows are centred around the origin of the scene.</summary>
    private Vector3 PlaceOf(int index)
    {
        var (row, column) = Math.DivRem(index, Columns);
        int lastRow = (Effects.Length - 1) / Columns;
        float x = (column - (Columns - 1) / 2f) * Cell.X;
        float z = (lastRow / 2f - row) * Cell.Y;
        return new Vector3(x, 0, z);
    }

    /// <summary>Creates a copy of an effect at its place. The copy plays and then removes itself.</summary>
    private void Play(int index)
    {
        var effect = Effects[index].Clone(Owner);
        effect.Position = PlaceOf(index);

        // In the game, this kind of effect is attached to a unit, at the height of its chest.
        if (effect.Get<KQ_DockingCtrl>().Exists())
            effect.Position += Vector3.UnitY;

        // All effects play at the same time, so their sounds could not be told apart.
        effect.Get<SoundSource>().OrNull()?.Stop();
    }
}
