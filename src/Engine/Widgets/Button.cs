namespace Orvane.Engine;

/// <summary>
/// Runs lists of callbacks when its object is touched, and shows its state in the look that its style names. It is
/// disabled by switching its touch area off. Without style and area it is only a list for others to run.
/// </summary>
public sealed class Button : Component, ITouchListener, ILayoutListener
{
    private const float HoverSheen = 0.25f;

    private float sunk;
    private bool wasHovered;
    private bool? shownAsDisabled;
    private bool shownAsChosen;
    private Colour captionColour;

    /// <summary>Run in order on a click.</summary>
    public List<Callback> Clicked { get; } = [];

    public List<Callback> Pressed { get; } = [];

    public List<Callback> Released { get; } = [];

    /// <summary>Run on a right click.</summary>
    public List<Callback> Details { get; } = [];

    /// <summary>The name of one of the theme's buttons.</summary>
    public string? Style { get; set; }

    /// <summary>The sprite that changes with the state.</summary>
    public Sprite? Plate { get; set; }

    /// <summary>Caption and icon, which sink while the button is held.</summary>
    public Widget? Face { get; set; }

    public Label? Caption { get; set; }

    public Sprite? Icon { get; set; }

    /// <summary>The sign of its key, which the focus frame would run through.</summary>
    public Widget? Keycap { get; set; }

    /// <summary>Shows the style's look for the open tab, the chosen row, the switch that is on.</summary>
    public bool Chosen { get; set; }

    /// <summary>
    /// Clicks the button, as long as nothing covers it. It is set by its letter, and tells where the player's keyboard
    /// has that.
    /// </summary>
    public Key Shortcut
    {
        get => Device.Current.KeyboardLayout.FindKeyWithLetter(field);
        set;
    }

    public string? Sound { get; set; }

    /// <summary>The enabled flag of its touch area.</summary>
    public bool Usable
    {
        get => Owner.Get<TouchArea>().OrNull()?.Enabled ?? false;
        set => Owner.Get<TouchArea>().OrNull()?.Enabled = value;
    }

    /// <summary>Takes the look, the sound and the key of another of the theme's buttons. Its size stays.</summary>
    public void Restyle(string name)
    {
        var style = Theme.Buttons[name];
        (Style, Sound, Shortcut, captionColour) = (name, style.Sound, style.Key, style.Colour);
        if (Caption.Exists() && shownAsDisabled != true && !shownAsChosen)
            (Caption.Colour, Caption.Shadow) = (style.Colour, style.Shadow);
    }

    public void OnPress(bool pressed) => (pressed ? Pressed : Released).Run();

    public void OnClick()
    {
        Sounds.Play(Sound);
        Clicked.Run();
    }

    public void OnDetails() => Details.Run();

    void ILayoutListener.Arrange()
    {
        if (Style == null || !Theme.Buttons.TryGetValue(Style, out var style))
            return;
        bool disabled = !Usable;
        bool held = !disabled && Ui.Current.Pointers.IsHolding(Owner);
        bool hovered = !disabled && Ui.Current.Pointers.Hovered.OrNull() == Owner;
        ShowPlate(style, disabled, held, hovered);
        Sink(held ? style.Sink : 0, style.Sink, Theme.Motions[held ? "press" : "release"].Seconds);
        if (disabled != (shownAsDisabled ?? false) || Chosen != shownAsChosen)
            Recolour(style, disabled);
    }

    private void ShowPlate(ButtonStyle style, bool disabled, bool held, bool hovered)
    {
        float seconds = Theme.Motions["hover"].Seconds;
        string? name =
            Chosen && style.Chosen != null ? style.Chosen
            : disabled ? style.Disabled
            : held ? style.Pressed ?? style.Hover
            : hovered ? style.Hover
            : null;

        // Only the coming and going of the mouse fades; a touch changes the plate at once.
        if (style.Sprite != null)
            Plate.OrNull()?.FadeTo(name ?? style.Sprite, !held && hovered != wasHovered ? seconds : 0);
        wasHovered = hovered;

        // What has no drawing for the mouse lights up instead.
        if (style.Hover == null && (Icon.OrNull() ?? Plate.OrNull() ?? Owner.Get<Sprite>()) is { } lit)
        {
            lit.Sheen = Math.Clamp(
                lit.Sheen + (hovered ? HoverSheen : -HoverSheen) * Time.UnscaledDelta / seconds,
                0,
                HoverSheen
            );
        }
    }

    private void Sink(float wanted, float deepest, float seconds)
    {
        if (sunk == wanted || !Face.Exists())
            return;
        float most = deepest * Time.UnscaledDelta / seconds;
        float next = wanted > sunk ? MathF.Min(wanted, sunk + most) : MathF.Max(wanted, sunk - most);
        Face.Owner.LocalPosition -= new Vector3(0, next - sunk, 0);
        sunk = next;
    }

    // Only on a change of state, so that a colour which code gives the caption stays.
    private void Recolour(ButtonStyle style, bool disabled)
    {
        if (Caption.Exists())
        {
            if (shownAsDisabled != true && !shownAsChosen)
                captionColour = Caption.Colour;
            Caption.Colour =
                Chosen ? style.ChosenColour
                : disabled ? Theme.Colours["off"]
                : captionColour;
            Caption.Shadow = disabled ? 0 : style.Shadow;
        }

        if (Icon.Exists())
            (Icon.Effect, Icon.Alpha) = disabled && !Chosen ? (SpriteEffect.Grey, 0.45f) : (SpriteEffect.None, 1f);
        (shownAsDisabled, shownAsChosen) = (disabled, Chosen);
    }
}
