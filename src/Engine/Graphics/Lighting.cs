namespace Orvane.Engine;

/// <summary>The sun, sky and air of a scene. The one shown last counts; without any, a summer afternoon does.</summary>
public sealed class Atmosphere : RegisteredComponent<Atmosphere>
{
    /// <summary>Where the sun stands, in degrees: 0 towards +z, 90 towards +x.</summary>
    public float SunBearing = -110;

    /// <summary>Degrees above the horizon.</summary>
    public float SunHeight = 42;

    public Colour Sun = Colour.FromRgb(0xFFDFB0);

    /// <summary>1 is full daylight.</summary>
    public float SunStrength = 1;

    /// <summary>The light on shaded surfaces that look up.</summary>
    public Colour SkyFill = Colour.FromRgb(0xB0CEFF);

    /// <summary>The light on shaded surfaces that look down.</summary>
    public Colour GroundFill = Colour.FromRgb(0x8A7A68);

    public float FillStrength = 1;

    /// <summary>The light on the outlines of figures.</summary>
    public Colour Rim = Colour.FromRgb(0xBFE0FF);

    public float RimStrength = 1;

    /// <summary>The colour of the distance and of the sky at the horizon.</summary>
    public Colour Fog = Colour.FromRgb(0xCFE0EA);

    /// <summary>Metres from the camera at which the fog begins.</summary>
    public float FogStart = 14;

    /// <summary>Metres from the camera at which it hides nearly all.</summary>
    public float FogEnd = 300;

    /// <summary>The colour of the sky overhead.</summary>
    public Colour Sky = Colour.FromRgb(0x6FAEE8);

    /// <summary>How much of the sky is cloud, 0 to 1; 0 hides the sun's disc too, for caves and halls.</summary>
    public float Clouds = 0.5f;

    /// <summary>How far, along x and z, a corner with full sway is blown.</summary>
    public Vector2 Wind = new(0.06f, 0.03f);

    public Vector3 ToSun =>
        Vector3.Transform(Vector3.UnitZ, Rotations.FromEuler(new Vector3(-SunHeight, SunBearing, 0)));
}

/// <summary>A lamp, torch or spark that lights what is near.</summary>
public sealed class PointLight : RegisteredComponent<PointLight>
{
    public Colour Colour = Colour.FromRgb(0xFFC46A);

    /// <summary>1 is a torch.</summary>
    public float Intensity = 1;

    /// <summary>Metres at which its light has died away.</summary>
    public float Range = 6;

    /// <summary>The radius of the glow in the air round it; 0 for none.</summary>
    public float Halo = 0.8f;
}

/// <summary>How much the picture may cost.</summary>
public sealed class Quality
{
    public static readonly IReadOnlyList<string> Names = ["Fastest", "Fast", "Good", "Beautiful", "Fantastic"];

    private int level = 2;
    private bool lowestTier;

    /// <summary>For a weak device: while set, the level reads 0 whatever was chosen.</summary>
    public static bool LowestTier
    {
        get => Client.State<Quality>().lowestTier;
        set => Client.State<Quality>().lowestTier = value;
    }

    /// <summary>0 to 4; other values count as the nearest of these. It takes effect with the next picture.</summary>
    public static int Level
    {
        get => LowestTier ? 0 : Client.State<Quality>().level;
        set => Client.State<Quality>().level = Math.Clamp(value, 0, Names.Count - 1);
    }
}

/// <summary>Named switches that effect scripts raise round a camera's picture.</summary>
public sealed class ShaderKeywords
{
    private readonly HashSet<string> raised = [];

    public static bool IsOn(string name) => Client.State<ShaderKeywords>().raised.Contains(name);

    public static void Set(string name, bool on)
    {
        var raised = Client.State<ShaderKeywords>().raised;
        _ = on ? raised.Add(name) : raised.Remove(name);
    }
}
