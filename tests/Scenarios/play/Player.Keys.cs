namespace Orvane.Scenarios;

// Fights in which the player touches nothing but the keyboard.
public partial class Player
{
    private const float ArmsLength = 1.6f;

    /// <summary>Switches automatic play on, and watches until that holds or else a result window is there.</summary>
    public Player FightByItself(Func<bool>? until = null)
    {
        var hero = Account.GetCharacterDB()!;
        WaitFor(() => hero.a_eAutoType == KQ_AutoPlayType.use_active || Switch(), seconds: FightFrame, what: "automatic play");
        return Watch(until, seconds: 400);

        bool Switch()
        {
            Press(Key.T);
            return false;
        }
    }

    /// <summary>Walks up to the nearest foe, strikes, drinks when life runs low and reads the messages, until the stage is won.</summary>
    public Player FightByHand()
    {
        var path = new NavPath();
        for (float end = Ask(() => Time.Running) + 400; !Stage.a_vResultUI.Exists();)
        {
            if (Time.Running > end)
                Fail("The fight does not end");
            if (Scenes.Find<KQ_MessageCtrl>() != null)
                Press(Key.Enter);

            var keys = KeysOfTheMoment(path);
            keys.ForEach(Feed.KeyDown);
            Step(6, FightFrame);
            keys.ForEach(Feed.KeyUp);
        }

        Assert.InRange(Stage.a_vResultUI!.a_eResult, KQ_StageResult.Perfect, KQ_StageResult.NotBad);
        Pass(3);
        return this;
    }

    private List<Key> KeysOfTheMoment(NavPath path)
    {
        var hero = Stage.a_vMainChar!;
        var here = hero.Owner.Position;
        var foe = Stage.GetUnitList<KQ_AnimatableUnit>(hero, KQ_RelationType.enemy, bCheckAttackable: true, bCheckAlive: true)
            ?.MinBy(unit => Vector3.Distance(here, unit.Owner.Position));
        List<Key> keys = hero.a_fHPpercentage < 30 ? [Key.Q] : [];
        if (foe != null && Vector3.Distance(here, foe.Owner.Position) < ArmsLength + foe.a_fRadius)
            return [.. keys, Key.J, Key.Digit1 + (int)Time.Running % 3];
        if (!Navigation.FindPath(here, foe?.Owner.Position ?? hero.a_vBasePOS, path))
            return keys;

        var camera = Stage.a_vCamera3D!.Owner.Rotation;
        var way = path.Corners.ToArray().Select(corner => (corner - here) with { Y = 0 }).FirstOrDefault(leg => leg.Length() > 0.5f);
        var (right, ahead) = (Vector3.Transform(Vector3.UnitX, camera), Vector3.Transform(Vector3.UnitZ, camera) with { Y = 0 });
        foreach (var (key, direction) in new[] { (Key.D, right), (Key.A, -right), (Key.W, ahead), (Key.S, -ahead) })
        {
            if (Vector3.Dot(way, Vector3.Normalize(direction)) > 0.38f * way.Length())
                keys.Add(key);
        }

        return keys;
    }
}
