namespace Orvane.Engine;

/// <summary>
/// Runs callbacks when its object is touched, and shows with sprite and caption whether it is hovered, pressed, chosen
/// or disabled. To disable a button, disable the <see cref="TouchArea"/> on its object. A button without style and
/// touch area is invisible, and only keeps callbacks that code can run.
/// </summary>
public sealed class Button : Component, ITouchListener, ILayoutListener
{
    private const float HoverSheen = 0.25f;
    private const float DisabledIconAlpha = 0.45f;

    // How far the face is now below its normal place.
    private float sunkDistance;
    private bool wasHovered;

    // The state that caption and icon show. shownAsDisabled is null before they have shown any.
    private bool? shownAsDisabled;
    private bool shownAsChosen;

    // The colour of the caption while the button is neither disabled nor chosen.
    private Colour captionColour;

    /// <summary>Run in this order on a click.</summary>
    public List<Callback> Clicked { get; } = [];

    /// <summary>Run when a touch or mouse button goes down on the button.</summary>
    public List<Callback> Pressed { get; } = [];

    /// <summary>Run when a touch or mouse button that went down on the button is released anywhere.</summary>
    public List<Callback> Released { get; } = [];

    /// <summary>Run on a right click.</summary>
    public List<Callback> Details { get; } = [];

    /// <summary>The name of a button style in the theme. Null if the button does not change its look.</summary>
    public string? Style { get; set; }

    /// <summary>The background sprite, which changes with the state.</summary>
    public Sprite? Plate { get; set; }

    /// <summary>Contains caption and icon. Moves down a little while the button is pressed.</summary>
    public Widget? Face { get; set; }

    public Label? Caption { get; set; }

    public Sprite? Icon { get; set; }

    /// <summary>Shows the key that clicks the button. It is at the lower edge of the button.</summary>
    public Widget? Keycap { get; set; }

    /// <summary>
    /// True for the open tab, the selected row or a switch that is on. The button then has another look.
    /// </summary>
    public bool Chosen { get; set; }

    /// <summary>
    /// True if the button is clicked again and again while the player holds it down. Set this only for buttons that
    /// players often press many times, and never for one that costs odin.
    /// </summary>
    public bool Repeats { get; set; }

    /// <summary>
    /// The key that clicks the button while nothing covers it. A letter means the key on which the player's keyboard
    /// has this letter, so the value can differ from the one that was assigned.
    /// </summary>
    public Key Shortcut
    {
        get => Device.Current.KeyboardLayout.FindKeyWithLetter(field);
        set;
    }

    /// <summary>The sound of a click.</summary>
    public string? Sound { get; set; }

    /// <summary>False if the button is disabled. This is the Enabled flag of its touch area.</summary>
    public bool Usable
    {
        get => Owner.Get<TouchArea>().OrNull()?.Enabled ?? false;
        set => Owner.Get<TouchArea>().OrNull()?.Enabled = value;
    }

    /// <summary>Changes to another button style of the theme, with its sound and key. The size stays.</summary>
    public void Restyle(string name)
    {
        var style = Theme.Buttons[name];
        Style = name;
        Sound = style.Sound;
        Shortcut = style.Key;
        captionColour = style.Colour;
        if (Caption.Exists() && HasNormalCaption)
        {
            Caption.Colour = style.Colour;
            Caption.Shadow = style.Shadow;
        }
    }

    public void OnPress(bool pressed) => (pressed ? Pressed : Released).Run();

    public void OnClick()
    {
        Sounds.Play(Sound);
        Clicked.Run();
    }

    public void OnDetails() => Details.Run();

    /// <summary>Updates the look in each frame.</summary>
    void ILayoutListener.Arrange()
    {
        if (Style == null || !Theme.Buttons.TryGetValue(Style, out var style))
            return;

        bool isDisabled = !Usable;
        bool isPressed = !isDisabled && Ui.Current.Pointers.IsHolding(Owner);
        bool isHovered = !isDisabled && Ui.Current.Pointers.Hovered.OrNull() == Owner;
        UpdatePlate(style, isDisabled, isPressed, isHovered);
        UpdateSheen(style, isHovered);
        MoveFace(style, isPressed);
        if (isDisabled != (shownAsDisabled ?? false) || Chosen != shownAsChosen)
            ShowState(style, isDisabled);
    }

    private bool HasNormalCaption => shownAsDisabled != true && !shownAsChosen;

    /// <summary>Returns the sprite for the current state, or null if the state has no sprite of its own.</summary>
    private string? FindStateSprite(ButtonStyle style, bool isDisabled, bool isPressed, bool isHovered)
    {
        if (Chosen && style.Chosen != null)
            return style.Chosen;

        if (isDisabled)
            return style.Disabled;

        if (isPressed)
            return style.Pressed ?? style.Hover;

        return isHovered ? style.Hover : null;
    }

    private void UpdatePlate(ButtonStyle style, bool isDisabled, bool isPressed, bool isHovered)
    {
        // The sprite fades when the mouse enters or leaves the button. All other changes are immediate.
        bool fades = !isPressed && isHovered != wasHovered;
        wasHovered = isHovered;
        if (style.Sprite == null)
            return;

        string sprite = FindStateSprite(style, isDisabled, isPressed, isHovered) ?? style.Sprite;
        Plate.OrNull()?.FadeTo(sprite, fades ? Theme.Motions["hover"].Seconds : 0);
    }

    /// <summary>
    /// If the style has no sprite for the hovered state, brightens the button under the mouse instead.
    /// </summary>
    private void UpdateSheen(ButtonStyle style, bool isHovered)
    {
        if (style.Hover != null)
            return;

        var sprite = Icon.OrNull() ?? Plate.OrNull() ?? Owner.Get<Sprite>();
        if (sprite == null)
            return;

        float change = HoverSheen * Time.UnscaledDelta / Theme.Motions["hover"].Seconds;
        sprite.Sheen = Math.Clamp(sprite.Sheen + (isHovered ? change : -change), 0, HoverSheen);
    }

    /// <summary>Moves caption and icon down while the button is pressed, and up again afterwards.</summary>
    private void MoveFace(ButtonStyle style, bool isPressed)
    {
        float target = isPressed ? style.Sink : 0;
        if (sunkDistance == target || !Face.Exists())
            return;

        float seconds = Theme.Motions[isPressed ? "press" : "release"].Seconds;
        float maxStep = style.Sink * Time.UnscaledDelta / seconds;
        float next =
            target > sunkDistance
                ? MathF.Min(target, sunkDistance + maxStep)
                : MathF.Max(target, sunkDistance - maxStep);
        Face.Owner.LocalPosition -= new Vector3(0, next - sunkDistance, 0);
        sunkDistance = next;
    }

    /// <summary>
    /// Changes caption and icon to a new state. This runs only when the state changes, so that code can give the
    /// caption another colour in the meantime.
    /// </summary>
    private void ShowState(ButtonStyle style, bool isDisabled)
    {
        if (Caption.Exists())
        {
            if (HasNormalCaption)
                captionColour = Caption.Colour;

            if (Chosen)
                Caption.Colour = style.ChosenColour;
            else
                Caption.Colour = isDisabled ? Theme.Colours["off"] : captionColour;

            Caption.Shadow = isDisabled ? 0 : style.Shadow;
        }

        if (Icon.Exists())
        {
            bool isGrey = isDisabled && !Chosen;
            Icon.Effect = isGrey ? SpriteEffect.Grey : SpriteEffect.None;
            Icon.Alpha = isGrey ? DisabledIconAlpha : 1;
        }

        shownAsDisabled = isDisabled;
        shownAsChosen = Chosen;
    }
}
