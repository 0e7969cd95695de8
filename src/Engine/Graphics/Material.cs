using System.Collections.Frozen;
using System.Xml.Linq;

namespace Orvane.Engine;

public enum Shading
{
    /// <summary>Opaque, and lit by the scene.</summary>
    Lit,

    /// <summary>Transparent, and not lit by the scene.</summary>
    Blend,

    /// <summary>Adds its colours to those behind it, like light.</summary>
    Additive,

    /// <summary>Shows everything in grey. Meshes are lit by the scene, and do not glow.</summary>
    Grey,

    /// <summary>Draws an outline around a sprite.</summary>
    Outline,
}

/// <summary>
/// Numbers that a material has. Layouts and the game write their names with an underscore, as in "_Flash".
/// </summary>
public enum MaterialProperty
{
    /// <summary>
    /// Strength of the rim light for lit materials. For all others, 1 shows only the outline of the shape.
    /// </summary>
    Rim,

    /// <summary>Minimum glow of all vertices, from 0 to 1.</summary>
    Glow,

    /// <summary>Strength of the fine roughness of stone and soil.</summary>
    Grain,

    /// <summary>How strongly the flash colour covers the surface, from 0 to 1.</summary>
    Flash,

    /// <summary>Seconds after the start time in which the flash fades out. 0 keeps the flash.</summary>
    FlashSeconds,

    /// <summary>Share of the surface that has burnt away, from 0 to 1.</summary>
    Dissolve,

    /// <summary>Seconds after the start time in which the whole surface burns away. 0 for never.</summary>
    DissolveSeconds,

    /// <summary>
    /// When the flash fades and the surface burns, in seconds since the scene was loaded
    /// (<see cref="Time.SinceSceneLoad"/>).
    /// </summary>
    StartTime,

    /// <summary>How fast the texture moves sideways, in widths of the texture per second.</summary>
    ScrollU,

    /// <summary>How fast the texture moves up, in heights of the texture per second.</summary>
    ScrollV,
}

/// <summary>
/// How a surface looks. Many renderers share the same material, so change a <see cref="Copy"/> if only one of them
/// should look different.
/// </summary>
public sealed class Material : Asset
{
    public const string MainTextureName = "_MainTex";

    private static readonly FrozenDictionary<string, MaterialProperty> PropertiesByName =
        Enum.GetValues<MaterialProperty>().ToFrozenDictionary(property => $"_{property}");

    private readonly float[] values = new float[PropertiesByName.Count];
    private Texture? texture;
    private string? texturePath;

    public Material(Shading shading = Shading.Lit)
    {
        Shading = shading;
        bool isLit = shading == Shading.Lit;
        this[MaterialProperty.Rim] = isLit ? 1 : 0;
        this[MaterialProperty.Grain] = isLit ? 1 : 0;
    }

    public Shading Shading { get; }

    public bool TwoSided { get; set; }

    /// <summary>Multiplied with the colours of the vertices and the texture.</summary>
    public Colour Colour { get; set; } = Colour.White;

    public Colour FlashColour { get; set; } = new(1, 0.96f, 0.86f);

    public Texture? Texture
    {
        get
        {
            if (!texture.Exists())
                texture = Assets.Find<Texture>(texturePath);
            return texture;
        }
        set
        {
            texture = value;
            texturePath = null;
        }
    }

    /// <summary>Current strength of the flash, from 0 to 1.</summary>
    public float Flash => this[MaterialProperty.Flash] * (1 - GetProgress(MaterialProperty.FlashSeconds));

    /// <summary>Share of the surface that has burnt away by now, from 0 to 1.</summary>
    public float Dissolved => MathF.Max(this[MaterialProperty.Dissolve], GetProgress(MaterialProperty.DissolveSeconds));

    /// <summary>Values of all properties. The index is the number of the <see cref="MaterialProperty"/>.</summary>
    internal ReadOnlySpan<float> Values => values;

    /// <summary>The texture if it was set directly, or was already found by its path.</summary>
    internal Texture? OwnTexture => texture;

    public float this[MaterialProperty property]
    {
        get => values[(int)property];
        set => values[(int)property] = value;
    }

    public static Material FromXml(byte[] bytes)
    {
        var root = XmlAsset.Root(bytes, "material");
        var material = new Material(
            root.Attribute("shading")?.Read(text => Enum.Parse<Shading>(text, ignoreCase: true)) ?? Shading.Lit
        );
        foreach (var attribute in root.Attributes().Where(attribute => attribute.Name != "shading"))
            material.SetAttribute(attribute);
        return material;
    }

    public bool Has(string property) => property == MainTextureName || PropertiesByName.ContainsKey(property);

    /// <summary>Returns the value of a property such as "_Flash", or 0 if there is no such property.</summary>
    public float GetFloat(string name) => PropertiesByName.TryGetValue(name, out var property) ? this[property] : 0;

    /// <summary>Sets a property such as "_Flash". Does nothing if there is no such property.</summary>
    public void SetFloat(string name, float value)
    {
        if (PropertiesByName.TryGetValue(name, out var property))
            this[property] = value;
    }

    /// <summary>Sets the texture if the name is "_MainTex". Materials have no other textures.</summary>
    public void SetTexture(string property, Texture? value)
    {
        if (property == MainTextureName)
            Texture = value;
    }

    /// <summary>Returns a material that can be changed without changing this one.</summary>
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
        values.CopyTo(copy.values, 0);
        return copy;
    }

    /// <summary>Returns how much of a change that began at the start time is done, from 0 to 1.</summary>
    /// <param name="lengthProperty">The property that has the length of the change in seconds.</param>
    private float GetProgress(MaterialProperty lengthProperty)
    {
        float seconds = this[lengthProperty];
        if (seconds <= 0)
            return 0;
        float passed = Time.SinceSceneLoad - this[MaterialProperty.StartTime];
        return Math.Clamp(passed / seconds, 0, 1);
    }

    /// <summary>Sets the property that an attribute of the material file names.</summary>
    private void SetAttribute(XAttribute attribute)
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
                throw attribute.CreateError($"a material has no \"{attribute.Name}\"");
        }
    }
}
