namespace Orvane.Dev;

/// <summary>An endless scripted brawl to measure and judge drawing with.</summary>
public sealed class DevFight : Component
{
    private const float NumberSeconds = 0.7f;
    private const float NumberRise = 48;
    private const float CrowdRadius = 7.5f;

    /// <summary>A prime: stepping through the places by it mixes heroes and monsters.</summary>
    private const int CrowdShuffle = 17;

    public DevRole[] Cast = [];

    /// <summary>Calls up the crowd, which loads the window as a full stage does.</summary>
    public bool Crowded;

    /// <summary>The template that a model is put into.</summary>
    [Needed] public DevFighter Fighter = null!;

    [Needed] public SceneObject HeroPlate = null!;
    [Needed] public SceneObject MonsterPlate = null!;
    [Needed] public Label Number = null!;

    /// <summary>Where plates and numbers go; its origin is the middle of the screen.</summary>
    [Needed] public SceneObject Overlay = null!;

    private readonly (Label Label, Vector3 Place, float Born)[] numbers = new (Label, Vector3, float)[20];
    private readonly string[] amounts = [.. Enumerable.Range(3, 16).Select(step => $"{step * 173:N0}")];
    private int nextNumber;

    public List<DevFighter> Fighters { get; } = [];

    public DevEffectPool Effects { get; private set; } = null!;

    public int Blows { get; private set; }

    /// <summary>Where a point of the world lies on the screen.</summary>
    public static Vector3 OnScreen(Vector3 point)
    {
        var share = Camera.Main.OrNone()?.WorldToViewport(point) ?? default;
        return new Vector3(Screen.FromViewport(new Vector2(share.X, share.Y)), 0);
    }

    public void ShowBlow(Vector3 place)
    {
        ref var number = ref numbers[nextNumber++ % numbers.Length];
        (number.Place, number.Born) = (place, Time.Now);
        number.Label.Text = amounts[Chance.Range(0, amounts.Length)];
        Blows++;
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        Effects = new DevEffectPool(Owner);
        int everyone = Cast.Sum(role => role.InCrowd);
        foreach (var role in Cast)
        {
            Array.ForEach([role.Swing, role.Cast, role.Impact], Effects.Prepare);
            for (int i = 0; i < (Crowded ? role.InCrowd : role.Count); i++)
                Enter(role, Crowded ? Spread(Fighters.Count * CrowdShuffle % everyone, everyone) : role.Post + Spread(i, everyone));
        }

        for (int i = 0; i < numbers.Length; i++)
            numbers[i] = (Number.Owner.Clone(Overlay).Get<Label>()!, Vector3.Zero, -NumberSeconds);
    }

    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        foreach (var (label, place, born) in numbers)
        {
            float age = MathF.Min((Time.Now - born) / NumberSeconds, 1);
            label.Owner.LocalPosition = OnScreen(place) + Vector3.UnitY * NumberRise * age;
            label.Alpha = MathF.Min((1 - age) * 4, 1);
        }
    }

    // Like the seeds of a sunflower, which cover a disc evenly however many there are.
    private static Vector3 Spread(int index, int count) =>
        Vector3.Transform(Vector3.UnitZ * CrowdRadius * MathF.Sqrt((index + 0.5f) / count),
            Rotations.FromEuler(new Vector3(0, index * 137.5f, 0)));

    private void Enter(DevRole role, Vector3 place)
    {
        var fighter = Fighter.Owner.Clone(Owner).Get<DevFighter>()!;
        var plate = role.Gauge.Exists() || role.IsSteered ? null : (role.IsHero ? HeroPlate : MonsterPlate).Clone(Overlay);
        fighter.Join(this, role, place, plate);
        Fighters.Add(fighter);
    }
}
