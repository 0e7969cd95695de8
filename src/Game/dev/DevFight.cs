namespace Orvane.Game;

/// <summary>An endless scripted brawl that loads the window as a full stage does: the scene to measure and judge drawing with.</summary>
public sealed class DevFight : Component
{
    private const float NumberSeconds = 0.7f;
    private const float NumberRise = 48;

    /// <summary>The model of the place; the fight keeps to the scene's own walkable ground.</summary>
    [AssetName(typeof(Model))] public string Place = "";

    [AssetName(typeof(Model))] public string[] Heroes = [];
    [AssetName(typeof(Model))] public string[] Monsters = [];

    public int HeroCount = 10;
    public int MonsterCount = 30;

    /// <summary>Metres from the middle within which figures enter.</summary>
    public float Radius = 6.5f;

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
        Assets.Find<Model>(Place).OrNone()?.PlaceUnder(new SceneObject("place", Owner));
        for (int i = 0; i < HeroCount + MonsterCount; i++)
        {
            bool isHero = i < HeroCount;
            string[] models = isHero ? Heroes : Monsters;
            var fighter = Fighter.Owner.Clone(Owner).Get<DevFighter>()!;
            var place = isHero ? Spread(i, HeroCount) * 0.8f : Spread(i - HeroCount, MonsterCount);
            fighter.Join(this, isHero, place, models[i % models.Length], (isHero ? HeroPlate : MonsterPlate).Clone(Overlay));
            Fighters.Add(fighter);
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
    private Vector3 Spread(int index, int count) =>
        Vector3.Transform(Vector3.UnitZ * Radius * MathF.Sqrt((index + 0.5f) / count),
            Rotations.FromEuler(new Vector3(0, index * 137.5f, 0)));
}
