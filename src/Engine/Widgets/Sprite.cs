namespace Orvane.Engine;

/// <summary>From which side a sprite with <see cref="Sprite.Fill"/> is filled.</summary>
public enum FillStyle
{
    FromLeft,
    FromRight,
    FromBottom,
    FromTop,

    /// <summary>Like a clock: the empty part begins at the top and grows clockwise. Used for cooldowns.</summary>
    Radial,
}

public enum SpriteEffect
{
    None,
    Grey,
    Outline,

    /// <summary>The colours are added to those of the background.</summary>
    Glow,
}

/// <summary>
/// Shows a drawing or texture. If the drawing has margins, they keep their size when the sprite is stretched. If there
/// is no drawing with the name, nothing is drawn.
/// </summary>
public sealed class Sprite : Widget
{
    // The drawing that was found last, and what was searched for. The version changes when content is opened or closed.
    private Drawing? foundDrawing;
    private (SpriteAtlas? Atlas, string? Name, int AssetsVersion) lastSearch;

    private Drawing? previousDrawing;
    private float fadeSeconds;
    private float fadeEndsAt;

    /// <summary>The name of a file in content/art, without folder and extension.</summary>
    [AssetName(typeof(Drawing))]
    public string? SpriteName { get; set; } = "";

    /// <summary>The folder in which the drawing is searched first. Null to search all folders.</summary>
    public SpriteAtlas? Atlas { get; set; }

    /// <summary>
    /// A picture that consists of pixels, such as a downloaded one. If it is set, it is shown instead of the drawing.
    /// </summary>
    public Texture? Texture { get; set; }

    /// <summary>The part of the sprite that is drawn, from 0 to 1.</summary>
    public float Fill
    {
        get;
        set => field = value > 0 ? MathF.Min(value, 1) : 0;
    } = 1;

    public FillStyle FillStyle { get; set; }

    public SpriteEffect Effect { get; set; }

    /// <summary>
    /// A material that decides the effect. If it is grey, outlined or additive, <see cref="Effect"/> is ignored.
    /// </summary>
    public Material? Material { get; set; }

    /// <summary>The effect with which the sprite is drawn.</summary>
    public SpriteEffect ShownEffect =>
        Material.OrNull()?.Shading switch
        {
            Shading.Grey => SpriteEffect.Grey,
            Shading.Outline => SpriteEffect.Outline,
            Shading.Additive => SpriteEffect.Glow,
            _ => Effect,
        };

    /// <summary>The drawing with the name of the sprite, or null.</summary>
    public Drawing? Drawing
    {
        get
        {
            var search = (Atlas, SpriteName, Assets.Version);
            if (search != lastSearch)
            {
                lastSearch = search;
                foundDrawing = Atlas?.Find(SpriteName).OrNull() ?? Assets.Find<Drawing>(SpriteName);
            }

            return foundDrawing.OrNull();
        }
    }

    /// <summary>
    /// The previous drawing while it fades out, and its remaining alpha. Null and 0 if nothing fades.
    /// </summary>
    public (Drawing? Drawing, float Share) Former =>
        Time.UnscaledNow < fadeEndsAt
            ? (previousDrawing.OrNull(), (fadeEndsAt - Time.UnscaledNow) / fadeSeconds)
            : default;

    /// <summary>Brightens the sprite by this share of its own colours, from 0 to 1.</summary>
    [NotContent]
    public float Sheen { get; set; }

    /// <summary>Changes to another drawing, which fades in during some real seconds.</summary>
    public void FadeTo(string? name, float seconds)
    {
        if (name == SpriteName)
            return;

        previousDrawing = Drawing;
        fadeSeconds = seconds;
        fadeEndsAt = Time.UnscaledNow + seconds;
        SpriteName = name;
    }

    /// <summary>Gives the sprite the size for which its drawing was designed.</summary>
    public void UseNaturalSize() => Size = Drawing.OrNull()?.Size ?? Size;

    protected override void OnCreate()
    {
        base.OnCreate();
        if (Size == Vector2.Zero && Stretch == Vector2.Zero)
            UseNaturalSize();
    }
}
