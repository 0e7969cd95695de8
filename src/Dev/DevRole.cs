namespace Orvane.Dev;

/// <summary>One kind of figure in the <see cref="DevFight"/>.</summary>
[PlainRecord]
public sealed class DevRole
{
    [AssetName(typeof(Model))] public string Model = "";

    /// <summary>Written on its plate.</summary>
    public string Title = "";

    public bool IsHero;

    /// <summary>It decides nothing by itself, and only counts the blows that it takes.</summary>
    public bool IsSteered;

    /// <summary>How many there are in the fight, and how many in the crowd.</summary>
    public int Count = 1, InCrowd;

    /// <summary>Where it enters the fight.</summary>
    public Vector3 Post;

    /// <summary>Metres a second; its clip "move" is made for this speed.</summary>
    public float Speed = 3;

    /// <summary>The room that it takes; from 0.9 m on, blows do not make it flinch.</summary>
    public float Radius = 0.5f;

    /// <summary>Metres from its middle to the edge of whom it strikes.</summary>
    public float Reach = 1.1f;

    /// <summary>The blows that it takes to fell it.</summary>
    public float Toughness = 6;

    /// <summary>How many blends of attack and of skill it uses.</summary>
    public int Attacks = 2, Skills;

    /// <summary>Effects on itself as an attack and as a skill strike, and on whom they reach.</summary>
    public SceneObject? Swing, Cast, Impact;

    public Colour Trail = Colour.Clear;

    /// <summary>Shows its health in place of a plate.</summary>
    public ProgressBar? Gauge;
}
