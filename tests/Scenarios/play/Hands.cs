namespace Orvane.Scenarios;

/// <summary>Simulates a person at the keyboard, who walks to the nearest enemy and attacks.</summary>
/// <param name="player">The player whose hero is controlled.</param>
/// <param name="drinksBelow">Health in percent below which the hero drinks a potion.</param>
/// <param name="secondsToASkill">Seconds between two skills.</param>
/// <param name="dodges">True to dodge every second announced attack.</param>
public sealed class Hands(Player player, int drinksBelow = 30, int secondsToASkill = 1, bool dodges = false)
{
    private const float ArmsLength = 1.6f,
        SeesBlowsWithin = 5,
        Reaction = 0.3f;

    private readonly NavPath path = new();
    private readonly HashSet<KQ_UnitBase> announced = [];
    private int blowsSeen;
    private (KQ_UnitBase From, float At)? dodge;

    /// <summary>Returns the keys to hold down next.</summary>
    public List<Key> Press()
    {
        var hero = player.Stage.a_vMainChar!;
        var here = hero.Owner.Position;
        var foes = player.Stage.GetUnitList<KQ_AnimatableUnit>(
            hero,
            KQ_RelationType.enemy,
            bCheckAttackable: true,
            bCheckAlive: true
        ) ?? [];
        List<Key> keys = hero.a_fHPpercentage < drinksBelow ? [Key.Q] : [];
        if (dodges)
            foes.ForEach(foe => Watch(foe, here));
        if (dodge is { } due && Time.UnscaledNow >= due.At)
        {
            dodge = null;
            if (due.From.Exists())
                return [.. keys, Key.Space, .. Towards(Flat(here - due.From.Owner.Position))];
        }

        var nearest = foes.MinBy(unit => Vector3.Distance(here, unit.Owner.Position));
        if (nearest != null && Vector3.Distance(here, nearest.Owner.Position) < ArmsLength + nearest.a_fRadius)
        {
            var (skill, rest) = Math.DivRem((int)Time.UnscaledNow, secondsToASkill);
            return [.. keys, Key.J, .. rest == 0 ? [Key.Digit1 + skill % 3] : Array.Empty<Key>()];
        }

        if (!Navigation.TryFindPath(here, nearest?.Owner.Position ?? hero.a_vBasePOS, path))
            return keys;
        var way = path
            .Corners.ToArray()
            .Select(corner => Flat(corner - here))
            .FirstOrDefault(leg => leg.Length() > 0.5f);
        return [.. keys, .. Towards(way)];
    }

    private static Vector3 Flat(Vector3 way) => way with { Y = 0 };

    private void Watch(KQ_AnimatableUnit foe, Vector3 here)
    {
        if (foe.GetCurrentAnimState() != KQ_AnimatableUnit.m_iAnimSkill)
        {
            announced.Remove(foe);
        }
        else if (
            Vector3.Distance(here, foe.Owner.Position) < SeesBlowsWithin
            && announced.Add(foe)
            && blowsSeen++ % 2 == 0
        )
        {
            dodge = (foe, Time.UnscaledNow + Reaction);
        }
    }

    private IEnumerable<Key> Towards(Vector3 way)
    {
        var camera = player.Stage.a_vCamera3D!.Owner.Rotation;
        var (right, ahead) = (Vector3.Transform(Vector3.UnitX, camera), Flat(Vector3.Transform(Vector3.UnitZ, camera)));
        foreach (var (key, direction) in new[] { (Key.D, right), (Key.A, -right), (Key.W, ahead), (Key.S, -ahead) })
        {
            if (Vector3.Dot(way, Vector3.Normalize(direction)) > 0.38f * way.Length())
                yield return key;
        }
    }
}
