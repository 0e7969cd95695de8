namespace Orvane.Scenarios;

/// <summary>Simulates a person at the keyboard, who walks to the nearest enemy and attacks.</summary>
/// <param name="player">The player whose hero is controlled.</param>
/// <param name="drinksBelow">Health in percent below which the hero drinks a potion.</param>
/// <param name="secondsToASkill">Seconds between two skills.</param>
/// <param name="dodges">True to dodge every second announced attack.</param>
public sealed class Hands(Player player, int drinksBelow = 30, int secondsToASkill = 1, bool dodges = false)
{
    private const float AttackRange = 1.6f;

    // The player notices attacks of enemies within this distance, and dodges after this time.
    private const float AttentionRange = 5;
    private const float ReactionSeconds = 0.3f;

    private readonly NavPath path = new();
    private readonly HashSet<KQ_UnitBase> attackingEnemies = [];
    private int noticedAttacks;
    private (KQ_UnitBase Attacker, float Time)? plannedDodge;

    /// <summary>Returns the keys to hold down next.</summary>
    public List<Key> Press()
    {
        var hero = player.HeroInStage;
        var position = hero.Owner.Position;
        var enemies = player.Stage.GetUnitList<KQ_AnimatableUnit>(
            hero,
            KQ_RelationType.enemy,
            bCheckAttackable: true,
            bCheckAlive: true
        ) ?? [];
        List<Key> keys = hero.a_fHPpercentage < drinksBelow ? [Key.Q] : [];

        if (dodges)
            enemies.ForEach(enemy => NoticeAttack(enemy, position));
        if (plannedDodge is { } dodge && Time.UnscaledNow >= dodge.Time)
        {
            plannedDodge = null;
            if (dodge.Attacker.Exists())
                return [.. keys, Key.Space, .. GetKeysTowards(position - dodge.Attacker.Owner.Position)];
        }

        var nearest = enemies.MinBy(enemy => Vector3.Distance(position, enemy.Owner.Position));
        bool isInRange =
            nearest != null && Vector3.Distance(position, nearest.Owner.Position) < AttackRange + nearest.a_fRadius;
        if (isInRange)
            return [.. keys, .. GetAttackKeys()];

        // Without an enemy, walk where automatic play would go.
        var target = nearest?.Owner.Position ?? hero.a_vBasePOS;
        if (!Navigation.TryFindPath(position, target, path))
            return keys;

        var way = path
            .Corners.ToArray()
            .Select(corner => RemoveHeight(corner - position))
            .FirstOrDefault(way => way.Length() > 0.5f);
        return [.. keys, .. GetKeysTowards(way)];
    }

    private static Vector3 RemoveHeight(Vector3 way) => way with { Y = 0 };

    /// <summary>Returns the attack key, and from time to time the key of one of the three skills.</summary>
    private List<Key> GetAttackKeys()
    {
        var (skill, secondsSinceSkill) = Math.DivRem((int)Time.UnscaledNow, secondsToASkill);
        return secondsSinceSkill == 0 ? [Key.J, Key.Digit1 + skill % 3] : [Key.J];
    }

    /// <summary>
    /// Plans to dodge if an enemy nearby has just begun to attack. The player misses every second attack.
    /// </summary>
    private void NoticeAttack(KQ_AnimatableUnit enemy, Vector3 heroPosition)
    {
        bool isAttacking = enemy.GetCurrentAnimState() == KQ_AnimatableUnit.m_iAnimSkill;
        if (!isAttacking)
        {
            attackingEnemies.Remove(enemy);
            return;
        }

        bool isNear = Vector3.Distance(heroPosition, enemy.Owner.Position) < AttentionRange;
        if (!isNear || !attackingEnemies.Add(enemy))
            return;

        noticedAttacks++;
        if (noticedAttacks % 2 == 1)
            plannedDodge = (enemy, Time.UnscaledNow + ReactionSeconds);
    }

    /// <summary>Returns one or two movement keys for a direction. What they do depends on the camera.</summary>
    private IEnumerable<Key> GetKeysTowards(Vector3 direction)
    {
        // The cosine of about 68 degrees. So each pair of keys covers the diagonal between them.
        const float MinCosine = 0.38f;
        var way = RemoveHeight(direction);
        var camera = player.Stage.a_vCamera3D!.Owner.Rotation;
        var right = Vector3.Transform(Vector3.UnitX, camera);
        var ahead = RemoveHeight(Vector3.Transform(Vector3.UnitZ, camera));
        (Key Key, Vector3 Direction)[] moves = [(Key.D, right), (Key.A, -right), (Key.W, ahead), (Key.S, -ahead)];
        return moves
            .Where(move => Vector3.Dot(way, Vector3.Normalize(move.Direction)) > MinCosine * way.Length())
            .Select(move => move.Key);
    }
}
