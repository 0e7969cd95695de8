namespace Orvane.Game;

public partial class KQ_UIBase
{
    protected KQ_ContentsMovePopupCtrl? m_vContentsMovePopupCtrl;
    protected KQ_EntranceCtrl? m_vEntranceCTRL;

    public KQ_ContentsMovePopupCtrl? a_vContentsMovePopupCtrl
    {
        get => m_vContentsMovePopupCtrl.OrNone();
        set => m_vContentsMovePopupCtrl = value;
    }

    /// <summary>Brings the screen's labels of the running events up to date.</summary>
    public virtual void CheckEVENT()
    {
        foreach (var vCtrl in m_vHottimeCtrls)
        {
            if (vCtrl.Exists() && StageMode.All.FirstOrDefault(vMode => vMode.IsNamedAt(vCtrl.a_eHotTimeType)) is { } vNamed)
                vCtrl.ResetEvent(vNamed.Type, vCtrl.a_eHotTimeType == KQ_HotTimeType.Stage);
        }
    }

    /// <summary>Of the notices only the friends' is kept.</summary>
    public virtual void RightTopNotify(KQ_RightTopNotify eType, bool bNotify)
    {
        if (eType == KQ_RightTopNotify.friend)
            KQ_ResMGR.a_eRightTopNotify = bNotify ? KQ_ResMGR.a_eRightTopNotify | eType : KQ_ResMGR.a_eRightTopNotify & ~eType;
    }

    public virtual void OpenEntranceCTRL()
    {
        if (!m_vEntranceCTRL.Exists())
        {
            m_vEntranceCTRL = AddPopupAsItIs<KQ_EntranceCtrl>(KQ_Constant.m_strEntrancePopupUI);
            m_vEntranceCTRL.OrNone()?.ResetCTRL();
        }
    }
}
