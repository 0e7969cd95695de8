namespace Orvane.Game;

/// <summary>One tab's content. It loads what it shows each time that it becomes current.</summary>
public class KQ_GuildViewInnerFrameBase : KQ_Component
{
    protected KQ_GuildBaseView? m_vParentView;

    public static KQ_Guild? a_vGUILD => Account.a_vGuild;

    public virtual void ResetInnerFrame(KQ_GuildBaseView? vParentView) => m_vParentView = vParentView;

    public virtual void EndInnerFrame() { }
}

/// <summary>A row of tabs, of which one frame is shown at a time.</summary>
public abstract class KQ_GuildBaseView : KQ_Component
{
    [Needed]
    public KQ_GuildViewInnerFrameBase[] m_vInnerFrames = [];

    /// <summary>One for each frame.</summary>
    [Needed]
    public Button[] m_vTab = [];

    private KQ_GuildViewInnerFrameBase? m_vCurrInnerFrame;
    private KQ_GuildUI? m_vScreen;

    [NotContent]
    public KQ_GuildInnerFrameKind a_eInnerFrame { get; set; } = KQ_GuildInnerFrameKind.InnerFrameNone;

    public KQ_GuildViewInnerFrameBase? a_vCurrInnerFrame => m_vCurrInnerFrame;

    public KQ_GuildSignupRequestMgrCtrl? a_vGuildSignupRequestCTRL => m_vScreen.OrNull()?.m_vGuildSignupRequestMgrCtrl;

    public KQ_GuildSettingMgrCtrl? a_vGuildSettingCTRL => m_vScreen.OrNull()?.m_vGuildSettingMgrCTRL;

    public KQ_GuildSkillMgrCtrl? a_vGuildSkillCTRL => m_vScreen.OrNull()?.m_vGuildSkillMgrCTRL;

    public KQ_GuildInviteMgrCtrl? a_vGuildInviteCTRL => m_vScreen.OrNull()?.m_vGuildInviteMgrCTRL;

    public KQ_GuildMemberMgrCtrl? a_vGuildMemberCTRL => m_vScreen.OrNull()?.m_vGuildMemberMgrCTRL;

    /// <summary>The kind of the first frame; the others count on from it.</summary>
    protected abstract KQ_GuildInnerFrameKind FirstKind { get; }

    protected virtual int OpeningPlace => 0;

    /// <param name="vScreen">Holds the side panels.</param>
    public void ResetView(KQ_GuildUI vScreen)
    {
        (m_vScreen, m_vCurrInnerFrame) = (vScreen, null);
        OnInnerFrameChange(m_vInnerFrames[OpeningPlace]);
    }

    /// <summary>Nothing is left to do, but only a load with a completion also fetches the members' heroes.</summary>
    public void OnJustMemeberListUpdateReponse(KQ_GuildMember[] vMembers) { }

    public virtual void OnInnerFrameChange(KQ_GuildViewInnerFrameBase? vFrame)
    {
        if (vFrame == null || vFrame == m_vCurrInnerFrame)
            return;

        m_vCurrInnerFrame.OrNull()?.EndInnerFrame();
        (m_vCurrInnerFrame, a_eInnerFrame) = (vFrame, FirstKind + Array.IndexOf(m_vInnerFrames, vFrame));
        foreach (var (vOne, vTab) in m_vInnerFrames.Zip(m_vTab))
            vOne.Owner.SetActive(vTab.Chosen = vOne == vFrame);
        vFrame.ResetInnerFrame(this);
    }
}

/// <summary>Search and creation. It always opens on the search.</summary>
public class KQ_GuildBaseViewJoinNo : KQ_GuildBaseView
{
    protected override KQ_GuildInnerFrameKind FirstKind => KQ_GuildInnerFrameKind.Search;
}

/// <summary>A member's four tabs, and the gauge of the way to the next grade.</summary>
public class KQ_GuildBaseViewJoinOk : KQ_GuildBaseView
{
    [Needed]
    public Label m_vGuildExpLabel = null!;

    [Needed]
    public ProgressBar m_vGuildExpGauge = null!;

    protected override KQ_GuildInnerFrameKind FirstKind => KQ_GuildInnerFrameKind.Management;

    protected override int OpeningPlace => Math.Clamp(a_eInnerFrame - FirstKind, 0, m_vInnerFrames.Length - 1);

    public override void OnInnerFrameChange(KQ_GuildViewInnerFrameBase? vFrame)
    {
        base.OnInnerFrameChange(vFrame);
        ResetGuildExp();
    }

    public void ResetGuildExp()
    {
        var iHonor = Account.a_vGuild?.a_iHonor ?? 0;
        var vNext = KQ_GuildChartDataMgr.m_vGuildGradeDATA.ElementAtOrDefault(KQ_GuildChartDataMgr.GetGrade(iHonor));
        var fFill = vNext is { a_iHonor: > 0 } ? Math.Clamp((float)iHonor / vNext.a_iHonor, 0, 1) : 1;
        m_vGuildExpGauge.Value = fFill;
        ResetFormatKEY(m_vGuildExpLabel, "text_key_ui_format_guild_merit_value", fFill * 100);
    }
}
