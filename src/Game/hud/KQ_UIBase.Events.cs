namespace Orvane.Game;

public partial class KQ_UIBase
{
    protected KQ_ContentsMovePopupCtrl? m_vContentsMovePopupCtrl;
    protected KQ_EntranceCtrl? m_vEntranceCTRL;

    public KQ_ContentsMovePopupCtrl? a_vContentsMovePopupCtrl
    {
        get => m_vContentsMovePopupCtrl.OrNull();
        set => m_vContentsMovePopupCtrl = value;
    }

    /// <summary>Updates all lists of bonus events on this screen.</summary>
    public virtual void CheckEVENT()
    {
        foreach (var vList in m_vHottimeCtrls)
        {
            if (!vList.Exists())
                continue;

            var vMode = StageMode.All.FirstOrDefault(vMode => vMode.OwnsBonusLabel(vList.a_eHotTimeType));
            if (vMode != null)
                vList.ResetEvent(vMode.Type, bStageUI: vList.a_eHotTimeType == KQ_HotTimeType.Stage);
        }
    }

    /// <summary>Stores whether there is news from friends. Ignores the other types.</summary>
    public virtual void RightTopNotify(KQ_RightTopNotify eType, bool bNotify)
    {
        if (eType != KQ_RightTopNotify.friend)
            return;

        if (bNotify)
            KQ_ResMGR.a_eRightTopNotify |= eType;
        else
            KQ_ResMGR.a_eRightTopNotify &= ~eType;
    }

    public virtual void OpenEntranceCTRL()
    {
        if (m_vEntranceCTRL.Exists())
            return;

        m_vEntranceCTRL = AddPopupUnchecked<KQ_EntranceCtrl>(KQ_Constant.m_strEntrancePopupUI);
        m_vEntranceCTRL.OrNull()?.ResetCTRL();
    }
}
