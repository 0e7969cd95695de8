namespace Orvane.Service;

/// <summary>What a room remembers for those who come late: the last action of every object, and the life of its monsters.</summary>
internal sealed class SharedObjects
{
    /// <summary>Far above what the strongest hero deals in one hit, and far below where sums of hits overflow.</summary>
    public const int GreatestDamage = 100_000_000;

    private const int MostObjects = 4096;

    private readonly OrderedDictionary<(KQ_NetOBJType Kind, long Id), ObjectAction> lastActions = [];
    private readonly Dictionary<long, (long Left, long Full)> lives = [];

    private enum Defence : byte
    {
        Hit,
        SetLife,
        Revive,
        Potion,
        LevelUp,
    }

    /// <summary>A removal is kept too: whoever was cut off meanwhile still has the object, and late hits on it must fail.</summary>
    public void Keep(ObjectAction action)
    {
        var key = (action.Kind, action.Id);
        if (lastActions.Count >= MostObjects && !lastActions.ContainsKey(key) && !ForgetOneRemoved())
            return;
        lastActions[key] = action;
        if (action.Record is CC_UNIT unit)
            NoteLife(action.Id, unit.m_bDeleted ? 0 : unit.m_vDATA.m_iHP);
    }

    /// <summary>Every object's last action, oldest object first; monsters carry the life that they have now.</summary>
    public IEnumerable<ObjectAction> Current()
    {
        foreach (var action in lastActions.Values)
        {
            (action.Record as CC_UNIT)?.m_vDATA.m_iHP = (int)lives[action.Id].Left;
            yield return action;
        }
    }

    /// <summary>Applies a defend request and answers whether the room should hear of it.</summary>
    public bool Settle(long sender, CS_DEFEND_REQ request)
    {
        var defence = (Defence)request.m_btAction;
        if (!IsPossible(sender, request, defence))
            return false;
        if (request.m_btTargetTYPE == (byte)KQ_UnitType.Char || !lives.TryGetValue(request.m_lTargetID, out var life))
            return true;
        if (life.Left <= 0 != (defence == Defence.Revive))
            return false;
        lives[request.m_lTargetID] = defence switch
        {
            Defence.Hit => life with { Left = Math.Clamp(life.Left - request.m_iDamage, 0, life.Full) },
            Defence.Potion => life with { Left = Math.Min(life.Left + request.m_iDamage, life.Full) },
            Defence.SetLife or Defence.Revive => (request.m_iDamage, Math.Max(life.Full, request.m_iDamage)),
            _ => life,
        };
        return true;
    }

    private static bool IsPossible(long sender, CS_DEFEND_REQ request, Defence defence)
    {
        bool onOtherPlayer = request.m_btTargetTYPE == (byte)KQ_UnitType.Char && request.m_lTargetID != sender;
        if (defence != Defence.Hit)
            return defence <= Defence.LevelUp && !onOtherPlayer && request.m_iDamage >= 0;

        // Nobody reports what two other players do to each other.
        bool byOtherPlayer = request.m_btAttackTYPE == (byte)KQ_UnitType.Char && request.m_lAttackHost != sender;
        return !(onOtherPlayer && byOtherPlayer) && request.m_iDamage is >= -GreatestDamage and <= GreatestDamage;
    }

    private bool ForgetOneRemoved()
    {
        if (lastActions.Values.FirstOrDefault(action => action.Record.m_bDeleted) is not { } oldest)
            return false;
        if (oldest.Kind == KQ_NetOBJType.Unit)
            lives.Remove(oldest.Id);
        return lastActions.Remove((oldest.Kind, oldest.Id));
    }

    // Hits decide a monster's life. Its driver's word counts when it first appears, when it dies, and when it stands again.
    private void NoteLife(long unit, int reported)
    {
        var (left, full) = lives.GetValueOrDefault(unit);
        lives[unit] = (left <= 0 || reported <= 0 ? Math.Max(reported, 0) : left, Math.Max(full, reported));
    }
}
