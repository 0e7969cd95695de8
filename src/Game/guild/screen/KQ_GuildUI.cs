using static Orvane.Game.GuildUiHelper;
using Frame = Orvane.Game.KQ_GuildInnerFrameKind;

namespace Orvane.Game;

/// <summary>
/// The guild screen. It loads the player's guild, and then shows the tabs for members or those for players without a
/// guild.
/// </summary>
public partial class KQ_GuildUI : KQ_UIBaseEx
{
    [TextKey]
    public const string m_strInfoKEY = "text_key_url_guild_explanation";

    private const int LayersHiddenByProfile = 4;

    /// <summary>The two sets of tabs. [0] for players without a guild, [1] for members.</summary>
    [Needed]
    public KQ_GuildBaseView[] m_vGuildBaseViews = [];

    [Needed]
    public KQ_GuildSignupRequestMgrCtrl m_vGuildSignupRequestMgrCtrl = null!;

    [Needed]
    public KQ_GuildSettingMgrCtrl m_vGuildSettingMgrCTRL = null!;

    [Needed]
    public KQ_GuildSkillMgrCtrl m_vGuildSkillMgrCTRL = null!;

    [Needed]
    public KQ_GuildInviteMgrCtrl m_vGuildInviteMgrCTRL = null!;

    [Needed]
    public KQ_GuildMemberMgrCtrl m_vGuildMemberMgrCTRL = null!;

    [Needed]
    public KQ_GuildTerritoryRewardMgrCtrl m_vGuildTerritoryRewardCTRL = null!;

    [Needed]
    public KQ_GuildTerritoryInviteMgrCtrl m_vGuildTerritoryInviteCTRL = null!;

    [Needed]
    public KQ_GuildTerritoryTargetSettingCtrl m_vGuildTerritoryTargetSettingCTRL = null!;

    [Needed]
    public KQ_GuildTerritoryMemberMgrCtrl m_vGuildTerritoryMemberPopupCtrl = null!;

    [Needed]
    public KQ_HottimeCtrl m_vHottimeCtrl = null!;

    /// <summary>
    /// The first four objects are hidden while a player's profile is open. The others are shown only then.
    /// </summary>
    [Needed]
    public SceneObject[] m_vUserInfoLayer = [];

    [Needed]
    public SceneObject m_vChatNewMsgNotify = null!;

    private KQ_GuildBaseView? m_vCurrView;

    // Account whose profile was opened last.
    private long m_lTargetNo;

    // Values that the screen shows. If the account has others, something must be loaded or shown again.
    private int m_iShownGuild;
    private int m_iShownMemberVersion = Account.a_iGuildMemberVersion;
    private DateTime m_dtDay = Account.GetServerDateNow().Date;

    /// <summary>The current screen if it is the guild screen, otherwise null.</summary>
    public static KQ_GuildUI? Current => a_vCurrentUI.OrNull() as KQ_GuildUI;

    public override KQ_UITYPE a_eUITYPE => KQ_UITYPE.GuildUI;

    public override bool a_bUseNET => true;

    public override bool a_bWaitForNET => false;

    public KQ_GuildBaseView? a_vCurrView => m_vCurrView;

    /// <summary>True while a player's profile is open.</summary>
    public bool ShowsProfile => a_vTopMenu.OrNull()?.a_eMenuType == KQ_MenuStyle.GuildUserInfo;

    /// <summary>The search tab, if it is selected.</summary>
    internal KQ_GuildSearchInnerFrame? ShownSearchTab =>
        m_vCurrView.OrNull()?.a_vCurrInnerFrame as KQ_GuildSearchInnerFrame;

    /// <summary>The tab with the members, if it is selected.</summary>
    private KQ_GuildManagementInnerFrame? ShownMembersTab =>
        m_vCurrView.OrNull()?.a_vCurrInnerFrame as KQ_GuildManagementInnerFrame;

    /// <summary>
    /// Tells the service that the client has read the reply to a guild call, so that it can now notify all members.
    /// </summary>
    public static void SendCS_GUILD_REQ(KQ_GuildCSAction eAction, long lTarget, int iValue, string strName) =>
        KQ_ResMGR
            .a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.CHAT_GUILD)
            ?.SendCS_GUILD_REQ((byte)eAction, lTarget, iValue, strName);

    /// <summary>
    /// Shows the tabs for members or for players without a guild, and closes all side panels. The first time, it also
    /// explains the guild to the player.
    /// </summary>
    /// <param name="eKind">
    /// The tab to open. If that tab is not for this player, their first one opens. <c>InnerFrameNone</c> and
    /// <c>Notice</c>, the guild's board, keep the current tab.
    /// </param>
    public void InitView(Frame eKind)
    {
        KQ_TutorialMGR.a_inst.BeginTutorial();
        ExplainGuildOnce();
        m_vCurrView.OrNull()?.a_vCurrInnerFrame.OrNull()?.EndInnerFrame();
        m_iShownGuild = OwnGuildNo;

        var bKeepsTab = eKind is Frame.Notice or Frame.InnerFrameNone;
        if (!bKeepsTab)
            SelectView(eKind);

        // A profile or a side panel would cover the tabs.
        DoUserInfomationEnd();
        ClosePanels();
        m_vCurrView.OrNull()?.ResetView(this);
    }

    /// <summary>Updates what depends on the state of the guild wars, such as events and the battle tab.</summary>
    public override void UpdateGuildUI()
    {
        base.UpdateGuildUI();
        CheckEVENT();
        a_vTopMenu.OrNull()?.ResetMenuStyle();
        if (m_vCurrView.OrNull() is { a_eInnerFrame: Frame.Battle } vView)
            vView.a_vCurrInnerFrame.OrNull()?.ResetInnerFrame(vView);
    }

    public override void AddShownValues(ref StateHash hash)
    {
        base.AddShownValues(ref hash);
        hash.Add(Account.a_iGuildMemberVersion);
        hash.Add(OwnGuildNo);
        hash.Add(Account.a_vGuild?.a_iHonor ?? 0);
        hash.AddServerDate();
    }

    /// <summary>
    /// Updates the screen when the player has joined or left a guild, when other members have, when the guild has
    /// earned honour, or when a new day has begun.
    /// </summary>
    public override void Redraw()
    {
        base.Redraw();
        var bIsOtherGuild = m_iShownGuild != OwnGuildNo;
        var bHasOtherMembers = m_iShownMemberVersion != Account.a_iGuildMemberVersion;
        if (m_vCurrView.Exists() && bIsOtherGuild)
            InitView(Account.a_vGuild != null ? Frame.Management : Frame.Search);
        else if (bHasOtherMembers)
            RefreshHonourAndMembers();
        else
            ShowHonour();

        m_iShownMemberVersion = Account.a_iGuildMemberVersion;
        ReloadOnNewDay();
    }

    /// <summary>
    /// Loads the guild again after the daily reset, because it and its members may have earned honour then.
    /// </summary>
    private void ReloadOnNewDay()
    {
        var dtDay = Account.GetServerDateNow().Date;
        if (m_dtDay != dtDay && Account.a_vGuild != null)
            StartRequest(Account.DoAPI_GUILD_LOAD(CreateEventDelegate(this, nameof(RefreshHonourAndMembers))));

        m_dtDay = dtDay;
    }

    public void RefreshHonourAndMembers()
    {
        ShowHonour();
        RefreshMembers();
    }

    /// <summary>
    /// Loads the members again. If their tab is not open, they are still loaded, because other tabs use them too.
    /// </summary>
    public void RefreshMembers()
    {
        Account.a_vGuildMembers.Clear();
        if (ShownMembersTab is { } vTab)
        {
            vTab.LoadMembers();
            return;
        }

        if (Account.a_vGuild == null)
            return;

        StartRequest(
            Account.LoadOwnGuildMembers(
                CreateEventDelegate(m_vCurrView, nameof(KQ_GuildBaseView.OnJustMemeberListUpdateReponse))
            )
        );
    }

    /// <summary>Loads the members again after one of them has got a new position.</summary>
    public void OnPositionChanged(KQ_GuildMemberPositionType ePosition)
    {
        // A new owner changes two positions, but the notice contains only one of them. The player's own rights may have
        // changed too, so the panel that manages a member is closed.
        var bIsNewOwner = ePosition == KQ_GuildMemberPositionType.owner;
        if (bIsNewOwner)
            m_vGuildMemberMgrCTRL.Owner.SetActive(false);

        if (bIsNewOwner || ShownMembersTab != null)
            RefreshMembers();
    }

    /// <summary>Shows the guild's honour and grade.</summary>
    public void ShowHonour()
    {
        (m_vCurrView.OrNull() as KQ_GuildBaseViewJoinOk)?.ResetGuildExp();
        ShownMembersTab?.UpdateHonour();
    }

    public void OnSettingsSaved()
    {
        ShownMembersTab?.ResetLabels();
        ShowToast("text_key_guild_settings_saved");
    }

    public void LinkGuild_URL() => OpenURL(Localization.Get(m_strInfoKEY), vOnClose: null);

    public override void OnNewChattingMsgNotify() => m_vChatNewMsgNotify.SetActive(!m_vChattingCTRL.Exists());

    public override void OpenChattingCTRL()
    {
        base.OpenChattingCTRL();
        m_vChatNewMsgNotify.SetActive(false);
    }

    /// <summary>Shows a player's profile with their hero. It replaces the tabs until the player closes it.</summary>
    public void DoUserInfomationBEGIN(
        long lAccountNo,
        long lEXP,
        KQ_GearSetType eGearSet,
        KQ_ClassType eClass,
        KQ_GearItem?[]? vGEARs,
        KQ_CharSkillBase?[]? vSKILLs,
        KQ_CostumeItem?[]? vCOSTUMEs,
        KQ_AncientForce?[]? vANCIENTs,
        string strNickName,
        string strGuildName,
        int iGuildSymbolID
    )
    {
        if (ShowsProfile || !m_vUserInformationCtrl.Exists() || a_vTopMenu.OrNull() is not { } vTopBar)
            return;

        var vHero = CreateProfileHero(
            new KQ_BOT
            {
                m_vBotITEMs = vGEARs,
                m_vBOTSKILLs = vSKILLs,
                m_vBOTCOSTUMEs = vCOSTUMEs,
                m_vANCIENTs = vANCIENTs,
                m_lBotExp = lEXP,
                m_eGearSet = eGearSet,
                m_eBotClassType = eClass,
                m_strBotNickName = strNickName,
                m_strGuildName = strGuildName,
                m_iGuildSymbolID = iGuildSymbolID,
            }
        );
        if (!vHero.Exists())
            return;

        var onClose = CreateEventDelegate(this, nameof(DoUserInfomationEnd));
        var bIsOtherPlayer = lAccountNo != Account.a_lSerialNO;
        m_lTargetNo = lAccountNo;
        vTopBar.a_vUserCtrl = vHero;
        vTopBar.SetCharacterDetialInfoClose([onClose]);
        vTopBar.SetUserAction(bIsOtherPlayer);
        SwitchToProfile(true);
        m_vUserInformationCtrl.Begin(vGEARs, eClass, vHero.a_vCharacterDB, vHero, lBackUpID: 0, onClose);
    }

    /// <summary>Closes the profile and shows the tabs again.</summary>
    public void DoUserInfomationEnd()
    {
        if (!ShowsProfile)
            return;

        SwitchToProfile(false);
        m_vUserInformationCtrl.OrNull()?.End();
    }

    /// <summary>Sends a friend request to the player whose profile is open.</summary>
    public void AddFriend() =>
        StartRequest(Account.DoAPI_FRIENDINVITE_GAME((byte)KQ_FriendItemEventAction.Req, m_lTargetNo, onFinish: null));

    /// <summary>
    /// Closes the profile, or leaves the screen. Open popups and side panels have already handled the key.
    /// </summary>
    public override void OnTouchBackButton()
    {
        var bIsTutorialRunning = KQ_TutorialMGR.a_inst.m_vTutorialCTRL.Exists();
        if (Input.Back && ShowsProfile && !bIsTutorialRunning)
            DoUserInfomationEnd();
        else
            base.OnTouchBackButton();
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        KQ_ResMGR.a_inst.a_vNetworkCtrl.ResetMapID(iMapID: 0);
        KQ_ResMGR.a_inst.a_iCurrentStageID = 0;
        AddHotTimeCtrl(m_vHottimeCtrl);
        CheckEVENT();
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        Account.a_vGuildMembers.Clear();
        a_vTopMenu.OrNull()?.SetNewSkillMARK(a_bHasNewSKILL, a_bNewSkillCheckAtOnce);
        Start(Open(KQ_GuildChartDataMgr.m_eShowInnerFrame));
    }

    /// <summary>
    /// Loads the guild and then shows the tabs. If loading fails, the tabs show the guild as it was when the player
    /// signed in.
    /// </summary>
    private IEnumerator Open(Frame eKind)
    {
        yield return Account.DoAPI_GUILD_LOAD(vResult: null);
        InitView(eKind);
    }

    /// <summary>
    /// Explains guilds when the player opens this screen for the first time, unless a tutorial does it.
    /// </summary>
    private void ExplainGuildOnce()
    {
        var bIsTutorialRunning = KQ_TutorialMGR.a_inst.m_vTutorialCTRL.Exists();
        if (bIsTutorialRunning || KQ_ResMGR.a_inst.a_CheckGuildExplanation)
            return;

        LinkGuild_URL();
        KQ_ResMGR.a_inst.a_CheckGuildExplanation = true;
        KQ_ResMGR.a_inst.SaveCheckExplanation(KQ_ExplanatinTYPE.Guild);
    }

    /// <summary>Selects the set of tabs that fits the player, and the tab that it opens with.</summary>
    private void SelectView(Frame eKind)
    {
        var bIsMember = Account.a_vGuild != null;
        var bIsTabForMembers = eKind >= Frame.Management;
        m_vCurrView = m_vGuildBaseViews[bIsMember ? 1 : 0];
        if (bIsMember == bIsTabForMembers)
            m_vCurrView.a_eInnerFrame = KQ_GuildChartDataMgr.m_eShowInnerFrame;
        else
            m_vCurrView.a_eInnerFrame = bIsMember ? Frame.Management : Frame.Search;
    }

    /// <summary>
    /// Hides all side panels, and shows only the current set of tabs: the one for members, or the one for players
    /// without a guild.
    /// </summary>
    private void ClosePanels()
    {
        Component?[] vPanels =
        [
            m_vGuildSignupRequestMgrCtrl,
            m_vGuildSettingMgrCTRL,
            m_vGuildSkillMgrCTRL,
            m_vGuildInviteMgrCTRL,
            m_vGuildMemberMgrCTRL,
            m_vGuildTerritoryInviteCTRL,
            m_vGuildTerritoryTargetSettingCTRL,
            m_vGuildTerritoryMemberPopupCtrl,
            m_vGuildTerritoryRewardCTRL,
            .. m_vGuildBaseViews,
        ];
        foreach (var vPanel in vPanels)
            vPanel.OrNull()?.Owner.SetActive(vPanel == m_vCurrView);
    }

    /// <summary>Shows either the profile or the tabs.</summary>
    private void SwitchToProfile(bool bProfile)
    {
        for (var i = 0; i < m_vUserInfoLayer.Length; i++)
        {
            var bBelongsToProfile = i >= LayersHiddenByProfile;
            m_vUserInfoLayer[i].SetActive(bBelongsToProfile == bProfile);
        }

        a_vTopMenu!.a_eMenuType = bProfile ? KQ_MenuStyle.GuildUserInfo : KQ_MenuStyle.Guild;
        a_vTopMenu.ResetMenuStyle();
    }
}
