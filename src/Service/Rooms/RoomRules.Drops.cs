namespace Orvane.Service;

// What bosses drop. It is paid when the room has counted a boss dead; the players' requests only fetch the news.
internal partial class RoomRules
{
    [Receives]
    public static void TellDrops(RoomMember sender, CS_MONITEMDROP_REQ request) =>
        sender.Connection.Send(sender.Room.Rules.DropsOf(sender.Account) ?? new CS_MONITEMDROP_ACK());

    /// <summary>A client reads the list on from where it stopped, so it starts empty only with a new scene.</summary>
    public void ForgetDrops(long account) => Room.Server.Drops.Remove((account, Room.Key.Map));

    public bool IsBoss(int spawnId) => Stage?.a_vBossID.Contains(spawnId) == true && spawnId != 0;

    protected bool IsBoss(Fighter fighter) => IsBoss(fighter.SpawnId);

    /// <summary>The one that stands.</summary>
    protected Fighter? Boss => Room.Fight.Monsters.Values.FirstOrDefault(monster => IsBoss(monster) && !monster.IsDead);

    /// <summary>
    /// The accounts that have dealt a boss the share of its life that earns a reward, whether they are here as it falls
    /// or not.
    /// </summary>
    protected List<long> GetRewardedPlayers(Fighter boss) =>
        [
            .. boss.Dealt.Keys.Where(id =>
                boss.ShareOf(id) * 100 >= KQ_FormulaData.GetEnableGainRewardBossHP(Stage!.a_eType)
            ),
        ];

    /// <summary>Each game counts the blows that it has seen. From here on all boards agree.</summary>
    protected void TellShares() => Room.Send(new CS_BROADCASTING(SharesInBosses()));

    /// <summary>
    /// What each player has done to the bosses, also to one that has fallen, until the next takes its place.
    /// </summary>
    private CC_SUBJUGATE_INFO SharesInBosses()
    {
        var dealt = Room
            .Fight.Monsters.Values.Where(IsBoss)
            .SelectMany(boss => boss.Dealt)
            .ToLookup(one => one.Key, one => one.Value);
        return new CC_SUBJUGATE_INFO
        {
            m_lstUserID = [.. dealt.Select(one => one.Key)],
            m_iDamage = [.. dealt.Select(one => int.CreateSaturating(one.Sum()))],
        };
    }

    /// <summary>For the missions. A game asks for it as it leaves the field, and is told of it anywhere else.</summary>
    protected void CountForMissions(long account, KQ_MissionConditionType deed)
    {
        Missions.AddProgress(Service.Db, account, deed);
        if (Room.Find(account) == null)
        {
            PersonalNotices.Send(
                Service,
                account,
                new CS_FRIEND_ACK { btType = (byte)KQ_FriendItemEventAction.MissionProgress }
            );
        }
    }

    /// <param name="notable">Above 0 it is announced to the player, in that style.</param>
    protected void AddDrop(long account, KQ_ResourceType type, float count, byte notable = 0)
    {
        var list = Room.Server.Drops[(account, Room.Key.Map)] = DropsOf(account) ?? new CS_MONITEMDROP_ACK();
        int dropped = (int)MathF.Round(count);
        list.lstGain.Add(DropStore.Add(Service, account, Stage!, type, dropped));
        list.lstType.Add((int)type);
        list.lstCount.Add(dropped);
        list.lstUIType.Add(notable);
    }

    private CS_MONITEMDROP_ACK? DropsOf(long account) => Room.Server.Drops.GetValueOrDefault((account, Room.Key.Map));
}
