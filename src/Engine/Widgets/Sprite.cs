namespace Orvane.Engine;

public enum FillStyle
{
    FromLeft,
    FromRight,
    FromBottom,
    FromTop,

    /// <summary>Like a cooldown: what is gone opens clockwise from the top.</summary>
    Radial,
}

public enum SpriteEffect
{
    None,
    Grey,
    Outline,

    /// <summary>Added to what lies behind.</summary>
    Glow,
}

/// <summary>
/// Shows a drawing, nine-sliced if the drawing has margins. A name that no open bundle has draws nothing.
/// </summary>
public sealed class Sprite : Widget
{
    private Drawing? found;
    private Drawing? former;
    private float fadeSeconds;
    private float fadeEnd;
    private (SpriteAtlas? Atlas, string? Name, int Changes) searched;

    /// <summary>The file name of a drawing in content/art, without folder and ending.</summary>
    [AssetName(typeof(Drawing))]
    public string? SpriteName { get; set; } = "";

    /// <summary>Where to look first. Without one, the name is looked for in all.</summary>
    public SpriteAtlas? Atlas { get; set; }

    /// <summary>
    /// A picture made of pixels, such as a downloaded one. While it is there, it is shown in place of the drawing.
    /// </summary>
    public Texture? Texture { get; set; }

    /// <summary>The share that is drawn, from 0 to 1.</summary>
    public float Fill
    {
        get;
        set => field = value > 0 ? MathF.Min(value, 1) : 0;
    } = 1;

    public FillStyle FillStyle { get; set; }

    public SpriteEffect Effect { get; set; }

    /// <summary>A grey, outline or additive material holds over <see cref="Effect"/>.</summary>
    public Material? Material { get; set; }

    public SpriteEffect ShownEffect =>
        Material.OrNull()?.Shading switch
        {
            Shading.Grey => SpriteEffect.Grey,
            Shading.Outline => SpriteEffect.Outline,
            Shading.Additive => SpriteEffect.Glow,
            _ => Effect,
        };

    public Drawing? Drawing
    {
        get
        {
            var wanted = (Atlas, SpriteName, Assets.Version);
            if (wanted != searched)
            {
                searched = wanted;
                found = Atlas?.Find(SpriteName).OrNull() ?? Assets.Find<Drawing>(SpriteName);
            }

            return found.OrNull();
        }
    }

    /// <summary>The drawing that is giving way to the present one, and how much of it is left.</summary>
    public (Drawing? Drawing, float Share) Former =>
        Time.UnscaledNow < fadeEnd ? (former.OrNull(), (fadeEnd - Time.UnscaledNow) / fadeSeconds) : default;

    /// <summary>How much of the drawing's own light is added to it, from 0 to 1.</summary>
    [NotContent]
    public float Sheen { get; set; }

    /// <summary>Takes the name at once, and lets the picture follow in so many real seconds.</summary>
    public void FadeTo(string? name, float seconds)
    {
        if (name == SpriteName)
            return;
        (former, fadeSeconds, fadeEnd) = (Drawing, seconds, Time.UnscaledNow + seconds);
        SpriteName = name;
    }

    /// <summary>Takes the size that the drawing was designed at.</summary>
    public void UseNaturalSize() => Size = Drawing.OrNull()?.Size ?? Size;

    protected override void OnCreate()
    {
        base.OnCreate();
        if (Size == Vector2.Zero && Stretch == Vector2.Zero)
            UseNaturalSize();
    }
}
