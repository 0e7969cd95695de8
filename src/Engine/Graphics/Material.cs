using System.Collections.Frozen;
using System.Xml.Linq;

namespace Orvane.Engine;

public enum Shading
{
    /// <summary>Solid, and lit by the scene.</summary>
    Lit,

    /// <summary>Unlit and see-through.</summary>
    Blend,

    /// <summary>Unlit light that is added to what lies behind.</summary>
    Additive,

    /// <summary>Without colour; a mesh is lit, and does not glow.</summary>
    Grey,

    /// <summary>For sprites: with an outline.</summary>
    Outline,
}

/// <summary>The numbers of a material. Content and the game name them with a leading underscore: "_Flash".</summary>
public enum MaterialProperty
{
    /// <summary>Lit: the strength of the rim light. Otherwise: 1 shows only the outline of the shape.</summary>
    Rim,

    /// <summary>The least that every corner glows, 0 to 1.</summary>
    Glow,

    /// <summary>The strength of the fine unevenness of stone and soil.</summary>
    Grain,

    /// <summary>How far the flash colour covers the surface, 0 to 1.</summary>
    Flash,

    /// <summary>When above 0, the flash dies away in so many seconds from the start time.</summary>
    FlashSeconds,

    /// <summary>How much of the surface has burnt away, 0 to 1.</summary>
    Dissolve,

    /// <summary>When above 0, all of it burns away in so many seconds from the start time.</summary>
    DissolveSeconds,

    /// <summary>Seconds since the scene was loaded.</summary>
    StartTime,

    /// <summary>How fast the texture moves across, in widths a second.</summary>
    ScrollU,
    ScrollV,
}

/// <summary>
/// How a surface looks. Many views share one: change a <see cref="Copy"/> to change only one of them.
/// </summary>
public sealed class Material : Asset
{
    public const string MainTextureName = "_MainTex";

    private static readonly FrozenDictionary<string, MaterialProperty> NumbersByName =
        Enum.GetValues<MaterialProperty>().ToFrozenDictionary(number => $"_{number}");

    private readonly float[] numbers = new float[NumbersByName.Count];
    private Texture? texture;
    private string? texturePath;

    public Material(Shading shading = Shading.Lit)
    {
        Shading = shading;
        this[MaterialProperty.Rim] = this[MaterialProperty.Grain] = shading == Shading.Lit ? 1 : 0;
    }

    public Shading Shading { get; }

    public bool TwoSided { get; set; }

    /// <summary>Multiplies the colours of corners and texture.</summary>
    public Colour Colour { get; set; } = Colour.White;

    public Colour FlashColour { get; set; } = new(1, 0.96f, 0.86f);

    public Texture? Texture
    {
        get => texture.OrNull() ?? (texture = Assets.Find<Texture>(texturePath));
        set => (texture, texturePath) = (value, null);
    }

    /// <summary>The flash as it stands now.</summary>
    public float Flash => this[MaterialProperty.Flash] * (1 - ShareOf(MaterialProperty.FlashSeconds));

    /// <summary>How much has burnt away by now.</summary>
    public float Dissolved => MathF.Max(this[MaterialProperty.Dissolve], ShareOf(MaterialProperty.DissolveSeconds));

    internal ReadOnlySpan<float> Numbers => numbers;

    internal Texture? OwnTexture => texture;

    public float this[MaterialProperty number]
    {
        get => numbers[(int)number];
        set => numbers[(int)number] = value;
    }

    public static Material FromXml(byte[] bytes)
    {
        var root = XmlAsset.Root(bytes, "material");
        var material = new Material(
            root.Attribute("shading")?.Read(text => Enum.Parse<Shading>(text, ignoreCase: true)) ?? Shading.Lit
        );
        foreach (var attribute in root.Attributes().Where(attribute => attribute.Name != "shading"))
            material.Take(attribute);
        return material;
    }

    public bool Has(string property) => property == MainTextureName || NumbersByName.ContainsKey(property);

    public float GetFloat(string property) => NumbersByName.TryGetValue(property, out var number) ? this[number] : 0;

    /// <summary>Does nothing for a property that the material lacks.</summary>
    public void SetFloat(string property, float value)
    {
        if (NumbersByName.TryGetValue(property, out var number))
            this[number] = value;
    }

    public void SetTexture(string property, Texture? value)
    {
        if (property == MainTextureName)
            Texture = value;
    }

    public Material Copy()
    {
        var copy = new Material(Shading)
        {
            Name = Name,
            TwoSided = TwoSided,
            Colour = Colour,
            FlashColour = FlashColour,
            texture = texture,
            texturePath = texturePath,
        };
        numbers.CopyTo(copy.numbers, 0);
        return copy;
    }

    private float ShareOf(MaterialProperty seconds) =>
        this[seconds] > 0
            ? Math.Clamp((Time.SinceSceneLoad - this[MaterialProperty.StartTime]) / this[seconds], 0, 1)
            : 0;

    private void Take(XAttribute attribute)
    {
        switch (attribute.Name.LocalName)
        {
            case "twoSided":
                TwoSided = attribute.Read(bool.Parse);
                break;
            case "colour":
                Colour = attribute.Read(Colour.Parse);
                break;
            case "flashColour":
                FlashColour = attribute.Read(Colour.Parse);
                break;
            case MainTextureName:
                texturePath = attribute.Value;
                break;
            case var name when Has(name):
                SetFloat(name, attribute.Read(float.Parse));
                break;
            default:
                throw attribute.Mistake($"a material has no \"{attribute.Name}\"");
        }
    }
}
