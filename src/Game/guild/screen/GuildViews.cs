namespace Orvane.Game;

/// <summary>
/// Content of one tab of the guild screen. It loads its data each time that the player opens the tab.
/// </summary>
public class KQ_GuildViewInnerFrameBase : KQ_Component
{
    protected KQ_GuildBaseView? m_vParentView;

    /// <summary>
    /// Control on which the keyboard focus starts if the guild screen opens with this tab. Null for the tab itself.
    /// </summary>
    public virtual SceneObject? FirstControl => null;

    public static KQ_Guild? a_vGUILD => Account.a_vGuild;

    /// <summary>Called when the player opens the tab.</summary>
    public virtual void ResetInnerFrame(KQ_GuildBaseView? vParentView) => m_vParentView = vParentView;

    /// <summary>Called when the player leaves the tab.</summary>
    public virtual void EndInnerFrame() { }
}

/// <summary>A row of tabs, and the content of the selected one.</summary>
public abstract class KQ_GuildBaseView : KQ_Component
{
    /// <summary>Contents of the tabs.</summary>
    [Needed]
    public KQ_GuildViewInnerFrameBase[] m_vInnerFrames = [];

    /// <summary>Buttons of the tabs, in the order of <see cref="m_vInnerFrames"/>.</summary>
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

    /// <summary>Kind of the first tab. The kinds of the next tabs are the next numbers.</summary>
    protected abstract KQ_GuildInnerFrameKind FirstKind { get; }

    /// <summary>Index of the tab that is selected when the view opens.</summary>
    protected virtual int OpeningTab => 0;

    /// <summary>Opens the view.</summary>
    /// <param name="vScreen">The guild screen, which has the side panels that the tabs open.</param>
    public void ResetView(KQ_GuildUI vScreen)
    {
        m_vScreen = vScreen;
        m_vCurrInnerFrame = null;
        OnInnerFrameChange(m_vInnerFrames[OpeningTab]);

        // The view also opens again when the player has joined or left a guild, or could not create one. The focused
        // button may then have disappeared.
        FocusOrder.MoveFocusTo(m_vInnerFrames[OpeningTab].FirstControl ?? m_vTab[OpeningTab].Owner);
    }

    /// <summary>
    /// Does nothing. The account keeps the loaded members itself, but it loads their heroes only for a request that has
    /// a callback.
    /// </summary>
    public void OnJustMemeberListUpdateReponse(KQ_GuildMember[] vMembers) { }

    /// <summary>Selects a tab and shows its content. Selecting the current tab again does nothing.</summary>
    public virtual void OnInnerFrameChange(KQ_GuildViewInnerFrameBase? vFrame)
    {
        if (vFrame == null || vFrame == m_vCurrInnerFrame)
            return;

        m_vCurrInnerFrame.OrNull()?.EndInnerFrame();
        m_vCurrInnerFrame = vFrame;

        // The kinds of the tabs are successive numbers.
        a_eInnerFrame = FirstKind + Array.IndexOf(m_vInnerFrames, vFrame);
        foreach (var (vContent, vTab) in m_vInnerFrames.Zip(m_vTab))
        {
            var bIsSelected = vContent == vFrame;
            vTab.Chosen = bIsSelected;
            vContent.Owner.SetActive(bIsSelected);
        }

        vFrame.ResetInnerFrame(this);
    }
}

/// <summary>Tabs for players without a guild: search and create. The view always opens on the search.</summary>
public class KQ_GuildBaseViewJoinNo : KQ_GuildBaseView
{
    protected override KQ_GuildInnerFrameKind FirstKind => KQ_GuildInnerFrameKind.Search;
}

/// <summary>Tabs for members of a guild, and a bar that shows how much honour the next grade needs.</summary>
public class KQ_GuildBaseViewJoinOk : KQ_GuildBaseView
{
    [Needed]
    public Label m_vGuildExpLabel = null!;

    [Needed]
    public ProgressBar m_vGuildExpGauge = null!;

    protected override KQ_GuildInnerFrameKind FirstKind => KQ_GuildInnerFrameKind.Management;

    protected override int OpeningTab => Math.Clamp(a_eInnerFrame - FirstKind, 0, m_vInnerFrames.Length - 1);

    public override void OnInnerFrameChange(KQ_GuildViewInnerFrameBase? vFrame)
    {
        base.OnInnerFrameChange(vFrame);
        ResetGuildExp();
    }

    /// <summary>
    /// Shows how much of the honour for the next grade the guild has. At the highest grade, the bar is full.
    /// </summary>
    public void ResetGuildExp()
    {
        var iHonor = Account.a_vGuild?.a_iHonor ?? 0;

        // Grades begin with 1, so the current grade is the index of the next one.
        var iGrade = KQ_GuildChartDataMgr.GetGrade(iHonor);
        var vNextGrade = KQ_GuildChartDataMgr.m_vGuildGradeDATA.ElementAtOrDefault(iGrade);
        var fFill = vNextGrade is { a_iHonor: > 0 } ? Math.Clamp((float)iHonor / vNextGrade.a_iHonor, 0, 1) : 1;

        m_vGuildExpGauge.Value = fFill;
        ResetFormatKEY(m_vGuildExpLabel, "text_key_ui_format_guild_merit_value", fFill * 100);
    }
}
