/*
 * Fills one shared container with either guild rows or member rows: ShowGuilds and ShowMembers
 * each empty it first, so the latest call replaces the rows of the other. The symbols are
 * separate, cloned on the first frame into their own container, which neither method touches.
 */
namespace Orvane.Dev;

/// <summary>The guild rows in the kinds that only the wars use, and every symbol at the size of a name plate.</summary>
public sealed class GuildShowcase : KQ_UIBase
{
    [Needed] public SceneObject m_vRows = null!, m_vSymbols = null!;

    public void ShowGuilds()
    {
        DestroyGridChild(m_vRows.Get<ChildLayout>());
        for (var eKind = KQ_GuildListItemType.TerriRanking; eKind < KQ_GuildListItemType.Count; eKind++)
        {
            // Subtracting 3 makes the rank follow the kind: a kind with the value 4 gets rank 1,
            // the next one rank 2.
            var (vRow, iRank) = (AddItem<KQ_GuildListItemCtrl>(KQ_Constant.m_strGuildListItem, m_vRows)!, (int)eKind - 3);
            vRow.a_vGuildTerriRankingData = new() { a_iRank = iRank, a_iTerriPoint = 4200, a_strGuildName = $"{eKind}", a_iSymbolID = 515 };
            vRow.a_vGuildPlunderDailyRankDATAs = [];
            vRow.a_vGuildPlunderDailyRankData = new()
            {
                a_iLeagueRank = iRank, a_iTotalRank = 12, a_iTeam = 100, a_iPoint = 860, a_iLevel = 5, a_btDemote = 2,
                a_iSymbol = 0x07030209, a_strGuildName = $"{eKind}",
            };
            vRow.ResetITEM(eKind, int.MaxValue - 2, null, null);
            if (eKind == KQ_GuildListItemType.PlunderBronze)
                vRow.ResetBronzeInGameMember(4, 7);
        }
    }

    public void ShowMembers()
    {
        DestroyGridChild(m_vRows.Get<ChildLayout>());
        var vHero = new KQ_GuildCharInfo { a_eClassType = KQ_ClassType.saber, a_lExp = 90_000 };
        foreach (var iRank in (int[])[1, 4])
        {
            KQ_GuildTerriRankMemberData vEntry = new() { a_iRanking = iRank, a_lAccNo = 9, a_strNickName = "Kestrel", a_vCharInfo = vHero };
            Add().ResetITEM(vEntry, null);
        }

        Add().ResetITEM(
            new KQ_GuildMember { a_lMemberID = 9, a_strMemberName = "Oriana", a_vCharInfo = vHero },
            KQ_CharacterDB.CreateDB(null, null, null, null, vHero.a_lExp, (byte)vHero.a_eClassType, default));
        // This row gets no member data, only the inactive state.
        Add().OnActiveSlot(false);

        KQ_GuildMemberItemCtrl Add() => AddItem<KQ_GuildMemberItemCtrl>(KQ_GuildManagementInnerFrame.m_strGuildListItem, m_vRows)!;
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        var vFirst = m_vSymbols.Children[0];
        for (var i = 1; i < KQ_GuildChartDataMgr.m_dicSymbolDATA[KQ_GuildSymbolPartType.Mark].Count; i++)
        {
            var vFrame = vFirst.Clone(m_vSymbols);
            // Packs four parts into one byte each, with the mark in the lowest: 20 gives 20, 4, 4
            // and 5, or 0x05040414. The remainders let the other parts repeat at different rates.
            // The mark has to stay below 256, or it would run into the next byte.
            ResetGuildSymbol(i | i % 16 << 8 | i % 8 << 16 | i % 15 << 24, vFrame.Children[0].Get<Sprite>(), vFrame.Get<Sprite>());
        }
    }
}
