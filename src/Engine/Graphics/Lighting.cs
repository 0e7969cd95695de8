namespace Orvane.Engine;

/// <summary>
/// The sun, sky and fog of a scene. If there are several, the one that was shown last applies. Without any, the default
/// values do, which are those of a summer afternoon.
/// </summary>
public sealed class Atmosphere : RegisteredComponent<Atmosphere>
{
    /// <summary>Compass direction of the sun in degrees: 0 is +z, 90 is +x.</summary>
    public float SunBearing = -110;

    /// <summary>Height of the sun in degrees above the horizon.</summary>
    public float SunHeight = 42;

    public Colour Sun = Colour.FromRgb(0xFFDFB0);

    /// <summary>Brightness of the sun. 1 is full daylight.</summary>
    public float SunStrength = 1;

    /// <summary>Ambient light from above, on surfaces in the shadow.</summary>
    public Colour SkyFill = Colour.FromRgb(0xB0CEFF);

    /// <summary>Ambient light from below, on surfaces in the shadow.</summary>
    public Colour GroundFill = Colour.FromRgb(0x8A7A68);

    public float FillStrength = 1;

    /// <summary>Colour of the rim light, which brightens the outlines of figures.</summary>
    public Colour Rim = Colour.FromRgb(0xBFE0FF);

    /// <summary>Colour of the fog, and of the sky at the horizon.</summary>
    public Colour Fog = Colour.FromRgb(0xCFE0EA);

    /// <summary>Distance from the camera at which the fog begins, in metres.</summary>
    public float FogStart = 14;

    /// <summary>Distance from the camera at which the fog hides almost everything, in metres.</summary>
    public float FogEnd = 300;

    /// <summary>Colour of the sky overhead.</summary>
    public Colour Sky = Colour.FromRgb(0x6FAEE8);

    /// <summary>Share of the sky that clouds cover, from 0 to 1. 0 also hides the sun, for caves and halls.</summary>
    public float Clouds = 0.5f;

    /// <summary>How far the wind moves a vertex with full sway along x and z, in metres.</summary>
    public Vector2 Wind = new(0.06f, 0.03f);

    /// <summary>Direction from any point of the scene to the sun.</summary>
    public Vector3 ToSun =>
        Vector3.Transform(Vector3.UnitZ, Rotations.FromEuler(new Vector3(-SunHeight, SunBearing, 0)));
}

/// <summary>A lamp, torch or spark that lights its surroundings.</summary>
public sealed class PointLight : RegisteredComponent<PointLight>
{
    public Colour Colour = Colour.FromRgb(0xFFC46A);

    /// <summary>Brightness. 1 is that of a torch.</summary>
    public float Intensity = 1;

    /// <summary>Distance in metres at which the light ends.</summary>
    public float Range = 6;

    /// <summary>Radius in metres of the visible glow around the light, or 0 for none.</summary>
    public float Halo = 0.8f;
}

/// <summary>The graphics quality that the player has chosen.</summary>
public sealed class Quality
{
    public static readonly IReadOnlyList<string> Names = ["Fastest", "Fast", "Good", "Beautiful", "Fantastic"];

    private int level = 2;
    private bool lowestTier;

    /// <summary>
    /// True for a slow device. The quality is then always the lowest, whatever the player has chosen.
    /// </summary>
    public static bool LowestTier
    {
        get => Client.State<Quality>().lowestTier;
        set => Client.State<Quality>().lowestTier = value;
    }

    /// <summary>
    /// Index in <see cref="Names"/>: 0 is the fastest, 4 the most beautiful. A change applies from the next frame on.
    /// </summary>
    public static int Level
    {
        get => LowestTier ? 0 : Client.State<Quality>().level;
        set => Client.State<Quality>().level = Math.Clamp(value, 0, Names.Count - 1);
    }
}

/// <summary>Named flags that effect scripts set while a camera draws, and that the renderer reads.</summary>
public sealed class ShaderKeywords
{
    private readonly HashSet<string> activeNames = [];

    public static bool IsOn(string name) => Client.State<ShaderKeywords>().activeNames.Contains(name);

    public static void Set(string name, bool on)
    {
        var activeNames = Client.State<ShaderKeywords>().activeNames;
        if (on)
            activeNames.Add(name);
        else
            activeNames.Remove(name);
    }
}
