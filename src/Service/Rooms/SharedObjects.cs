using System.Numerics;

namespace Orvane.Service;

/// <summary>
/// Stores the last state of each shared object of a room, so that players who enter later see the same level as
/// everybody else.
/// </summary>
internal sealed class SharedObjects(Room room)
{
    private const int MaxObjects = 4096;

    /// <summary>
    /// For how long after a spawn messages can still arrive from games that did not know of the spawn when they sent
    /// them.
    /// </summary>
    private static readonly TimeSpan LateMessageTime = TimeSpan.FromSeconds(2);

    // A monster's id is its spawn id plus the first number of this range.
    private static readonly int FirstMonsterId = KQ_Util.GetUnitBaseID(KQ_UnitType.None);
    private static readonly int FirstIdAfterMonsters = KQ_Util.GetUnitBaseID(KQ_UnitType.None + 1);

    private readonly OrderedDictionary<(KQ_NetOBJType Kind, long Id), ObjectAction> lastActions = [];

    /// <summary>The last spawn of each monster, by the monster's id.</summary>
    private readonly Dictionary<long, Spawn> spawns = [];

    private OrderedDictionary<long, Fighter> Monsters => room.Fight.Monsters;

    private TimeSpan Now => room.Server.Service.Clock.Elapsed;

    /// <summary>
    /// Stores the new state of an object that all players of the room see: a monster, a trigger of the level, or an
    /// action. Returns false if the state is impossible or has no effect, so that it must not be passed on.
    /// </summary>
    public bool TryUpdate(ObjectAction action)
    {
        var key = (action.Kind, action.Id);
        var last = lastActions.GetValueOrDefault(key);

        // A new object for which there is no space is passed on unchecked. Players who come later do not get it.
        bool canBeStored = last != null || TryMakeSpace();
        if (!canBeStored)
            return true;

        // Every game reports the start of the same action, such as a falling stone. Only the first report is passed on,
        // because the games would run the action again for each further one.
        if (last != null && IsRepeatedStart(action, last))
            return false;

        bool wasRemoved = last?.Record.m_bDeleted == true;
        if (action.Record is CC_UNIT unit && !TryUpdateMonster(action.Id, unit, wasRemoved))
            return false;

        // Removed objects are stored too, because players who are disconnected still have to remove them.
        lastActions[key] = action;
        return true;
    }

    /// <summary>
    /// Returns the last action of each object, oldest object first. Those of monsters get the current health.
    /// </summary>
    /// <param name="includeDead">
    /// Whether to include dead monsters that no game has removed yet. New players would see them die again. Players who
    /// come back must see them die, because the script of the level can wait for that.
    /// </param>
    public IEnumerable<ObjectAction> GetLastActions(bool includeDead)
    {
        foreach (var action in lastActions.Values)
        {
            if (action.Record is CC_UNIT { m_bDeleted: false } unit)
            {
                var monster = Monsters[action.Id];
                if (monster.IsDead && !includeDead)
                    continue;
                unit.m_vDATA.m_iHP = monster.Health;
            }

            yield return action;
        }
    }

    /// <summary>
    /// Makes space for a new object by forgetting the first stored one that has been removed from the level. Returns
    /// false if there is none.
    /// </summary>
    private bool TryForgetRemovedObject()
    {
        var firstRemoved = lastActions.Values.FirstOrDefault(action => action.Record.m_bDeleted);
        if (firstRemoved == null)
            return false;

        if (firstRemoved.Kind == KQ_NetOBJType.Unit)
        {
            Monsters.Remove(firstRemoved.Id);
            spawns.Remove(firstRemoved.Id);
        }

        return lastActions.Remove((firstRemoved.Kind, firstRemoved.Id));
    }

    /// <summary>Compares sequence numbers. The subtraction also works when they have overflowed.</summary>
    private static bool IsNewer(ObjectAction action, ObjectAction last) =>
        unchecked(action.Sequence - last.Sequence) > 0;

    /// <summary>
    /// True if an action is reported that is running already. All games start the same action at the same time. Only
    /// the first start counts, and everybody gets that one. A newer start has a higher sequence number.
    /// </summary>
    private static bool IsRepeatedStart(ObjectAction action, ObjectAction last)
    {
        // Monsters and triggers simply have the state that was reported last.
        bool isRunningAction = last.Record is CC_ACTION { m_bDeleted: false };
        return isRunningAction && !IsNewer(action, last);
    }

    private bool TryMakeSpace() => lastActions.Count < MaxObjects || TryForgetRemovedObject();

    /// <summary>
    /// Updates a monster from the state that a game reports, or adds it when it is spawned. Returns false if the report
    /// is outdated or impossible.
    /// </summary>
    /// <param name="wasRemoved">True if the games have removed the last monster with this id from the level.</param>
    private bool TryUpdateMonster(long id, CC_UNIT unit, bool wasRemoved)
    {
        // The id of a monster follows from its spawn id, which stands for the place of the level that spawns it.
        if (!IsIdOfSpawn(id, unit.m_iSpawnID))
            return false;

        var monster = FindOrAddMonster(id, unit, wasRemoved);
        if (monster == null)
            return false;

        if (IsDeadOrRemoved(unit))
            monster.Kill();
        monster.Controllers.Add(unit.m_vDATA.m_lHostID);
        monster.SetPosition(PositionOf(unit), Now);

        // Only the room counts the health, so its value replaces the reported one before the others get the report.
        unit.m_vDATA.m_iHP = monster.Health;
        return true;
    }

    /// <summary>
    /// Returns the monster that a report is about, and adds it if it has just been spawned. Returns null if the report
    /// is outdated or impossible.
    /// </summary>
    /// <param name="wasRemoved">True if the games have removed the last monster with this id from the level.</param>
    private Fighter? FindOrAddMonster(long id, CC_UNIT unit, bool wasRemoved)
    {
        var monster = Monsters.GetValueOrDefault(id);
        if (monster == null)
        {
            // The first report about a monster can say that it is dead already, because it can have fallen out of the
            // level. But a boss only dies by hits.
            return IsDeadOrRemovedBoss(unit) ? null : AddMonster(id, unit, replacesCorpse: false);
        }

        if (monster.IsDead)
            return FindOrReplaceDeadMonster(monster, unit, wasRemoved);
        return IsPossibleForLiving(monster, unit) ? monster : null;
    }

    /// <summary>
    /// Returns a dead monster if a game reports that it has removed the corpse. If the report is about a new monster
    /// with the same id, which the same place of the level has spawned, adds that one. Otherwise returns null.
    /// </summary>
    private Fighter? FindOrReplaceDeadMonster(Fighter monster, CC_UNIT unit, bool wasRemoved)
    {
        bool reportsRemoval = unit.m_bDeleted;
        if (reportsRemoval)
            return monster;

        // Until the games remove a dead monster, it lies in the level as a corpse. They can report the removal a moment
        // after the new monster has come, and mean the old one. AddMonster notes that.
        bool hasCorpse = !wasRemoved;
        return IsNewSpawn(monster.Id, unit, hasCorpse) ? AddMonster(monster.Id, unit, replacesCorpse: hasCorpse) : null;
    }

    /// <summary>True if the monster is reported to be dead or removed.</summary>
    private static bool IsDeadOrRemoved(CC_UNIT unit) => unit.m_bDeleted || unit.m_vDATA.m_iHP <= 0;

    /// <summary>
    /// True if a boss is reported to be dead or removed. While it lives, that is impossible, because a boss only dies
    /// by hits. Other monsters can fall out of the level.
    /// </summary>
    private bool IsDeadOrRemovedBoss(CC_UNIT unit) => IsDeadOrRemoved(unit) && room.Rules.IsBoss(unit.m_iSpawnID);

    private static Vector3 PositionOf(CC_UNIT unit) =>
        new(unit.m_vDATA.m_fPosX, unit.m_vDATA.m_fPosY, unit.m_vDATA.m_fPosZ);

    /// <summary>
    /// Checks a report about a living monster. It can't have moved too far. If it has just replaced a dead monster with
    /// the same id, and that one still had to be removed, a reported end is about that one.
    /// </summary>
    private bool IsPossibleForLiving(Fighter monster, CC_UNIT unit)
    {
        bool isAboutPredecessor =
            IsDeadOrRemoved(unit) && spawns[monster.Id].ReplacedCorpse && IsRecentlySpawned(monster.Id);
        return !IsDeadOrRemovedBoss(unit)
            && !isAboutPredecessor
            && HitLimits.CanHaveMovedTo(monster, PositionOf(unit), Now);
    }

    /// <summary>
    /// Returns true if a report about a dead monster announces a new one with the same id. Every game announces the
    /// same spawn, and the announcement of a slow game may arrive when the new monster has already been killed.
    /// </summary>
    private bool IsNewSpawn(long id, CC_UNIT unit, bool hasCorpse)
    {
        bool isLateAnnouncement = hasCorpse && IsRecentlySpawned(id);
        return !IsDeadOrRemoved(unit) && unit.IsAnnouncement && !isLateAnnouncement;
    }

    /// <summary>Checks that a monster's id belongs to its spawn, and that other units have no spawn.</summary>
    private static bool IsIdOfSpawn(long id, int spawnId)
    {
        bool isMonster = id >= FirstMonsterId && id < FirstIdAfterMonsters;
        return spawnId == (isMonster ? id - FirstMonsterId : 0);
    }

    private bool IsRecentlySpawned(long id) => Now - spawns[id].At < LateMessageTime;

    /// <summary>Adds a monster that has just been spawned, and corrects its health in all games if necessary.</summary>
    /// <param name="replacesCorpse">
    /// True if the corpse of another monster with the same id has not been removed yet. Reports about the end of that
    /// monster can still arrive.
    /// </param>
    private Fighter AddMonster(long id, CC_UNIT unit, bool replacesCorpse)
    {
        var monster = new Fighter(id)
        {
            SpawnId = unit.m_iSpawnID,
            IsTugOfWar = room.Rules.IsTugOfWar(unit.m_iSpawnID),
        };
        Monsters[id] = monster;

        int reportedHealth = Math.Max(1, unit.m_vDATA.m_iHP);
        int health = StartHealthOf(unit.m_iSpawnID, reportedHealth);

        // In a tug of war, one team heals the monster, and the other hurts it. It can reach twice its start health.
        int maxHealth = monster.IsTugOfWar ? int.CreateSaturating(2L * health) : health;
        monster.SetHealth(health, maxHealth);

        // IsPossibleForLiving recognises late reports about the corpse by this.
        spawns[id] = new Spawn(At: Now, ReplacedCorpse: replacesCorpse);
        if (health != reportedHealth)
            room.Send(Fight.CreateHealthMessage(monster));
        return monster;
    }

    /// <summary>
    /// Returns a monster's health by the level's table, if it has one. A manipulated game could otherwise spawn a boss
    /// that nobody else can kill, or one that dies from the first hit.
    /// </summary>
    private int StartHealthOf(int spawnId, int reportedHealth)
    {
        if (room.Server.Service.FaultInjection.TrustsReportedHealth)
            return reportedHealth;
        return room.Fight.FindTableHealth(spawnId) ?? reportedHealth;
    }

    /// <param name="At">When the monster was spawned.</param>
    /// <param name="ReplacedCorpse">
    /// True if a dead monster with the same id had not been removed from the level by then.
    /// </param>
    private readonly record struct Spawn(TimeSpan At, bool ReplacedCorpse);
}
