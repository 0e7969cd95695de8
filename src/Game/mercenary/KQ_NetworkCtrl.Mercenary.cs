namespace Orvane.Game;

public partial class KQ_NetworkCtrl
{
    public virtual void OnCS_MERCENARY_ACK(KQ_Session? vHOST, CS_MERCENARY_ACK vMSG) =>
        CurrentScreen?.ExecMercenary((KQ_MercenaryType)vMSG.btType);

    /// <summary>Replaces the titles of all three characters.</summary>
    public virtual void OnCS_MERCENARYRANK_ACK(KQ_Session? vHOST, CS_MERCENARYRANK_ACK vMSG)
    {
        var vAccount = Account;
        KQ_ResMGR.a_inst.a_bTitleSET = true;
        KQ_ResMGR.a_inst.a_iRankNotices++;
        foreach (var vCharacter in vAccount.Characters)
            vCharacter.a_vMercenaryTitleDatas.Clear();
        foreach (var (btClass, btType, iRank) in vMSG.btClass.Zip(vMSG.btType, vMSG.iRank))
            vAccount.GetCharDB(unchecked((byte)(btClass - 1)))?.a_vMercenaryTitleDatas.Add(TitleOfRank(btType, iRank));
        (CurrentScreen as KQ_SquareUI).OrNull()?.OnMercenaryTitleChange(null);
    }

    private static KQ_MercenaryTitleData TitleOfRank(byte btType, int iRank)
    {
        var (eKind, eGrade) = btType switch
        {
            0 or 2 => (KQ_MercenaryKindType.Selection, KQ_MercenaryGradeType.Selection_end - iRank),
            1 or 3 => (KQ_MercenaryKindType.Command, KQ_MercenaryGradeType.Command_end - iRank),
            _ => (KQ_MercenaryKindType.None, KQ_MercenaryGradeType.None),
        };
        return new()
        {
            a_eKindType = eKind,
            a_eGradeType = eGrade,
            a_bWeek = btType < 2,
        };
    }
}
