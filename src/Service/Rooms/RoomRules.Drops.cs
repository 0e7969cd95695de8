namespace Orvane.Service;

// Drops of bosses, and the damage that the players have done to them. Drops are paid when the room has counted a boss
// dead. A game's request only fetches the list.
internal partial class RoomRules
{
    /// <summary>The boss that is alive, or null if there is none.</summary>
    protected Fighter? LivingBoss =>
        Room.Fight.Monsters.Values.FirstOrDefault(monster => IsBoss(monster) && !monster.IsDead);

    /// <summary>Sends a player the list of everything that bosses have dropped for them in this stage.</summary>
    [Receives]
    public static void SendDrops(RoomMember sender, CS_MONITEMDROP_REQ request)
    {
        var drops = sender.Room.Rules.FindDrops(sender.Account);
        sender.Connection.Send(drops ?? new CS_MONITEMDROP_ACK());
    }

    /// <summary>
    /// Empties the list of a player's drops when the player enters the stage again. It must not be emptied earlier,
    /// because a game only reads the entries that are new since its last request.
    /// </summary>
    public void ClearDrops(long account) => Room.Server.Drops.Remove((account, Room.Key.Map));

    public bool IsBoss(int spawnId) => spawnId != 0 && Stage?.a_vBossID.Contains(spawnId) == true;

    protected bool IsBoss(Fighter fighter) => IsBoss(fighter.SpawnId);

    /// <summary>
    /// Returns the accounts that have done enough damage to a boss to get a reward, also those of players who have
    /// left.
    /// </summary>
    protected List<long> GetRewardedPlayers(Fighter boss)
    {
        double requiredPercent = KQ_FormulaData.GetEnableGainRewardBossHP(Stage!.a_eType);
        return [.. boss.DamageByAttacker.Keys.Where(id => boss.DamageShareOf(id) * 100 >= requiredPercent)];
    }

    /// <summary>
    /// Sends everybody the damage that each player has done to the bosses. Each game has only counted the hits that it
    /// has seen, so their lists can differ until then.
    /// </summary>
    protected void SendBossDamage() => Room.Send(new CS_BROADCASTING(CreateBossDamageRecord()));

    /// <summary>
    /// Counts a player's success for the missions. If the player has left, a notice tells the game to load the missions
    /// again. In the stage this is not necessary, because the game loads them when it leaves.
    /// </summary>
    protected void CountForMissions(long account, KQ_MissionConditionType condition)
    {
        Missions.AddProgress(Service.Db, account, condition);
        if (Room.FindMember(account) != null)
            return;

        var notice = new CS_FRIEND_ACK { btType = (byte)KQ_FriendItemEventAction.MissionProgress };
        PersonalNotices.Send(Service, account, notice);
    }

    /// <summary>Stores a drop for a player, who sees it at the next request for the list.</summary>
    /// <param name="isNotable">True if the game announces the drop.</param>
    protected void AddDrop(long account, KQ_ResourceType type, float count, bool isNotable = false)
    {
        var drops = FindDrops(account) ?? new CS_MONITEMDROP_ACK();
        Room.Server.Drops[(account, Room.Key.Map)] = drops;

        int roundedCount = (int)MathF.Round(count);
        int storedCount = DropStore.Add(Service, account, Stage!, type, roundedCount);
        drops.lstGain.Add(storedCount);
        drops.lstType.Add((int)type);
        drops.lstCount.Add(roundedCount);
        drops.lstUIType.Add((byte)(isNotable ? 1 : 0));
    }

    private CS_MONITEMDROP_ACK? FindDrops(long account) => Room.Server.Drops.GetValueOrDefault((account, Room.Key.Map));

    /// <summary>
    /// Returns the damage that each player has done to the bosses. A dead boss counts until the next one is spawned.
    /// </summary>
    private CC_SUBJUGATE_INFO CreateBossDamageRecord()
    {
        var damageByPlayer = Room
            .Fight.Monsters.Values.Where(IsBoss)
            .SelectMany(boss => boss.DamageByAttacker)
            .ToLookup(entry => entry.Key, entry => entry.Value);
        return new CC_SUBJUGATE_INFO
        {
            m_lstUserID = [.. damageByPlayer.Select(player => player.Key)],
            m_iDamage = [.. damageByPlayer.Select(player => int.CreateSaturating(player.Sum()))],
        };
    }
}
