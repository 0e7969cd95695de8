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
        KQ_ResMGR.a_inst.a_bTitleSET = true;

        // The registration menu updates when this number changes.
        KQ_ResMGR.a_inst.a_iRankNotices++;
        foreach (var vHero in vAccount.Heroes)
            vHero.a_vMercenaryTitleDatas.Clear();

        foreach (var (btClass, btType, iRank) in vMSG.btClass.Zip(vMSG.btType, vMSG.iRank))
        {
            // The player has one hero of each class. Classes count from 1, and the slots of the heroes from 0.
            byte btSlot = unchecked((byte)(btClass - 1));
            vAccount.GetCharDB(btSlot)?.a_vMercenaryTitleDatas.Add(CreateTitle(btType, iRank));
        }

        (CurrentScreen as KQ_SquareUI).OrNull()?.OnMercenaryTitleChange(null);
    }

    /// <summary>Returns the title that belongs to a rank.</summary>
    /// <param name="btType">
    /// The ranking: 0 weekly mercenary, 1 weekly command, 2 total mercenary, 3 total command points.
    /// </param>
    private static KQ_MercenaryTitleData CreateTitle(byte btType, int iRank)
    {
        var vTitle = new KQ_MercenaryTitleData { a_bWeek = btType < 2 };
        switch (btType)
        {
            case 0 or 2:
                vTitle.a_eKindType = KQ_MercenaryKindType.Selection;
                vTitle.a_eGradeType = KQ_MercenaryGradeData.GradeOfRank(KQ_MercenaryKindType.Selection, iRank);
                break;
            case 1 or 3:
                vTitle.a_eKindType = KQ_MercenaryKindType.Command;
                vTitle.a_eGradeType = KQ_MercenaryGradeData.GradeOfRank(KQ_MercenaryKindType.Command, iRank);
                break;
        }

        return vTitle;
    }
}
