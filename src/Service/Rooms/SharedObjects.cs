using System.Numerics;

namespace Orvane.Service;

/// <summary>What a room remembers for those who come late: the last action of every object.</summary>
internal sealed class SharedObjects(Room room)
{
    private const int MostObjects = 4096;

    /// <summary>For so long after a spawn, records that were sent before anybody knew of it may still arrive.</summary>
    private static readonly TimeSpan Straggling = TimeSpan.FromSeconds(2);

    private static readonly int FirstMonster = KQ_Util.GetUnitBaseID(KQ_UnitType.None);
    private static readonly int FirstOther = KQ_Util.GetUnitBaseID(KQ_UnitType.None + 1);

    private readonly OrderedDictionary<(KQ_NetOBJType Kind, long Id), ObjectAction> lastActions = [];
    private readonly Dictionary<long, (TimeSpan At, bool OverCorpse)> spawns = [];

    private OrderedDictionary<long, Fighter> Monsters => room.Fight.Monsters;

    private TimeSpan Now => room.Server.Service.Clock.Elapsed;

    /// <summary>
    /// Answers whether the room should hear of it. A removal is kept too: whoever was cut off meanwhile still has the
    /// object, and late hits on it must fail.
    /// </summary>
    public bool Keep(ObjectAction action)
    {
        var key = (action.Kind, action.Id);
        var last = lastActions.GetValueOrDefault(key);
        if (last == null && lastActions.Count >= MostObjects && !ForgetOneRemoved())
            return true;

        // All clients start the same action at the same time. Whoever had not heard of the first start yet gets that
        // one.
        if (last is { Record: CC_ACTION { m_bDeleted: false } } && unchecked(action.Sequence - last.Sequence) <= 0)
            return false;
        if (action.Record is CC_UNIT unit && !NoteMonster(action.Id, unit, last?.Record.m_bDeleted == true))
            return false;
        lastActions[key] = action;
        return true;
    }

    /// <summary>Every object's last action, oldest object first; monsters carry the life that they have now.</summary>
    /// <param name="withFallen">
    /// Also those that nobody has taken away yet. A newcomer would see them die again; but where all others have left,
    /// the level waits for one who returns to see it.
    /// </param>
    public IEnumerable<ObjectAction> Current(bool withFallen)
    {
        foreach (var action in lastActions.Values)
        {
            if (action.Record is CC_UNIT { m_bDeleted: false } unit)
            {
                if (Monsters[action.Id].IsDead && !withFallen)
                    continue;
                unit.m_vDATA.m_iHP = Monsters[action.Id].Health;
            }

            yield return action;
        }
    }

    private bool ForgetOneRemoved()
    {
        if (lastActions.Values.FirstOrDefault(action => action.Record.m_bDeleted) is not { } oldest)
            return false;
        if (oldest.Kind == KQ_NetOBJType.Unit)
        {
            Monsters.Remove(oldest.Id);
            spawns.Remove(oldest.Id);
        }

        return lastActions.Remove((oldest.Kind, oldest.Id));
    }

    // Hits decide a monster's life. A driver's word counts when one of a pack has fallen off the level.
    private bool NoteMonster(long id, CC_UNIT unit, bool wasRemoved)
    {
        bool ends = unit.m_bDeleted || unit.m_vDATA.m_iHP <= 0;
        var place = new Vector3(unit.m_vDATA.m_fPosX, unit.m_vDATA.m_fPosY, unit.m_vDATA.m_fPosZ);
        var monster = Monsters.GetValueOrDefault(id);
        if (
            !Fits(id, unit.m_iSpawnID)
            || (ends && monster is not { IsDead: true } && room.Rules.IsBoss(unit.m_iSpawnID))
        )
        {
            return false;
        }
        if (monster == null)
        {
            monster = Raise(id, unit, overCorpse: false);
        }
        else if (monster.IsDead && !unit.m_bDeleted)
        {
            // Every client announces the same spawn, and the slowest may do so after the monster's death.
            if (ends || !unit.IsAnnouncement || (!wasRemoved && Now - spawns[id].At < Straggling))
                return false;
            monster = Raise(id, unit, overCorpse: !wasRemoved);
        }
        else if (!monster.IsDead && !HitLimits.CanHaveRun(monster, place, Now))
        {
            return false;
        }
        else if (ends && !monster.IsDead && spawns[id] is (var at, OverCorpse: true) && Now - at < Straggling)
        {
            return false;
        }

        if (ends)
            monster.End();
        monster.Drivers.Add(unit.m_vDATA.m_lHostID);
        monster.PutAt(place, Now);
        unit.m_vDATA.m_iHP = monster.Health;
        return true;
    }

    /// <summary>A monster's id follows from its spawn, and nothing else has one.</summary>
    private static bool Fits(long id, int spawnId) =>
        spawnId == (id >= FirstMonster && id < FirstOther ? id - FirstMonster : 0);

    private Fighter Raise(long id, CC_UNIT unit, bool overCorpse)
    {
        var monster = Monsters[id] = new Fighter(id)
        {
            SpawnId = unit.m_iSpawnID,
            IsTugOfWar = room.Rules.IsTugOfWar(unit.m_iSpawnID),
        };

        // Even of one who is alone: he could leave a boss that nobody can kill, or take it from all others with one
        // blow.
        int told = Math.Max(1, unit.m_vDATA.m_iHP);
        int life = room.Server.Service.FaultInjection.TrustsReportedHealth
            ? told
            : room.Fight.LifeInTable(unit.m_iSpawnID) ?? told;
        monster.Reset(life, monster.IsTugOfWar ? int.CreateSaturating(2L * life) : life);
        spawns[id] = (Now, overCorpse);
        if (life != told)
            room.Send(Fight.StateOf(monster));
        return monster;
    }
}
