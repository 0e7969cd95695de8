namespace Orvane.Game;

public partial class KQ_NetworkCtrl
{
    /// <summary>Updates the screen after the room has registered the hero as a mercenary or ended it.</summary>
    public virtual void OnCS_MERCENARY_ACK(KQ_Session? vHOST, CS_MERCENARY_ACK vMSG) =>
        CurrentScreen?.ExecMercenary((KQ_MercenaryType)vMSG.btType);

    /// <summary>Replaces the mercenary titles of all heroes with those of the new ranking.</summary>
    public virtual void OnCS_MERCENARYRANK_ACK(KQ_Session? vHOST, CS_MERCENARYRANK_ACK vMSG)
    {
        var vAccount = Account;
        foreach (var vHero in vAccount.Heroes)
            vHero.a_vMercenaryTitleDatas.Clear();

        foreach (var (btClass, btType, iRank) in vMSG.btClass.Zip(vMSG.btType, vMSG.iRank))
        {
            if (btClass == 0)
                continue;

            // The player has one hero of each class. Classes count from 1, and the slots of the heroes from 0.
            byte btSlot = (byte)(btClass - 1);
            vAccount.GetCharDB(btSlot)?.a_vMercenaryTitleDatas.Add(CreateTitle((MercenaryRanking)btType, iRank));
        }

        // Titles are shown from now on. The registration menu updates when the number of notices changes.
        KQ_ResMGR.a_inst.a_bTitleSET = true;
        KQ_ResMGR.a_inst.a_iRankNotices++;

        // The player has chosen no other title, but the grade of the current one may have changed.
        (CurrentScreen as KQ_SquareUI).OrNull()?.OnMercenaryTitleChange(vTitle: null);
    }

    /// <summary>Returns the title that belongs to a rank. An unknown ranking brings no title.</summary>
    private static KQ_MercenaryTitleData CreateTitle(MercenaryRanking eRanking, int iRank)
    {
        var eKind = eRanking switch
        {
            MercenaryRanking.WeeklyMercenary or MercenaryRanking.TotalMercenary => KQ_MercenaryKindType.Selection,
            MercenaryRanking.WeeklyCommand or MercenaryRanking.TotalCommand => KQ_MercenaryKindType.Command,
            _ => KQ_MercenaryKindType.None,
        };
        if (eKind == KQ_MercenaryKindType.None)
            return new();

        return new()
        {
            a_bWeek = eRanking is MercenaryRanking.WeeklyMercenary or MercenaryRanking.WeeklyCommand,
            a_eKindType = eKind,
            a_eGradeType = KQ_MercenaryGradeData.GradeOfRank(eKind, iRank),
        };
    }

    /// <summary>The rankings of mercenaries and of the players who command them.</summary>
    private enum MercenaryRanking : byte
    {
        WeeklyMercenary,
        WeeklyCommand,
        TotalMercenary,
        TotalCommand,
    }
}
