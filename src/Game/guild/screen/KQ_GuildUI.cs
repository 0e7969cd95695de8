using static Orvane.Game.GuildUiHelper;
using Frame = Orvane.Game.KQ_GuildInnerFrameKind;

namespace Orvane.Game;

/// <summary>
/// The guild hall. It loads the own guild and then shows the view of a member, or of a player without a guild.
/// </summary>
public partial class KQ_GuildUI : KQ_UIBaseEx
{
    [TextKey]
    public const string m_strInfoKEY = "text_key_url_guild_explanation";

    private const int LayersWithoutProfile = 4;

    /// <summary>For a player without a guild, and for a member.</summary>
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

    /// <summary>The first four make way for a profile; the others are shown only with one.</summary>
    [Needed]
    public SceneObject[] m_vUserInfoLayer = [];

    [Needed]
    public SceneObject m_vChatNewMsgNotify = null!;

    private KQ_GuildBaseView? m_vCurrView;
    private long m_lTargetNo;
    private int m_iShownGuild;
    private int m_iMemberNews = Account.a_iGuildMemberNews;
    private DateTime m_dtDay = Account.GetServerDateNow().Date;

    /// <summary>The current screen, if it is the guild's.</summary>
    public static KQ_GuildUI? Current => a_vCurrentUI.OrNull() as KQ_GuildUI;

    public override KQ_UITYPE a_eUITYPE => KQ_UITYPE.GuildUI;

    public override bool a_bUseNET => true;

    public override bool a_bWaitForNET => false;

    public KQ_GuildBaseView? a_vCurrView => m_vCurrView;

    public bool ShowsProfile => a_vTopMenu.OrNull()?.a_eMenuType == KQ_MenuStyle.GuildUserInfo;

    private KQ_GuildManagementInnerFrame? Management =>
        m_vCurrView.OrNull()?.a_vCurrInnerFrame as KQ_GuildManagementInnerFrame;

    public static void SendCS_GUILD_REQ(KQ_GuildCSAction eAction, long lTarget, int iValue, string strName) =>
        KQ_ResMGR
            .a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.CHAT_GUILD)
            ?.SendCS_GUILD_REQ((byte)eAction, lTarget, iValue, strName);

    public void InitView(Frame eKind)
    {
        KQ_TutorialMGR.a_inst.BeginTutorial();
        if (!KQ_TutorialMGR.a_inst.m_vTutorialCTRL.Exists() && !KQ_ResMGR.a_inst.a_CheckGuildExplanation)
        {
            ShowPageIntroduction(Localization.Get(m_strInfoKEY), "picture_keep_1");
            KQ_ResMGR.a_inst.a_CheckGuildExplanation = true;
            KQ_ResMGR.a_inst.SaveCheckExplanation(KQ_ExplanatinTYPE.Guild);
        }

        m_vCurrView.OrNull()?.a_vCurrInnerFrame.OrNull()?.EndInnerFrame();
        m_iShownGuild = OwnGuildNo;
        var (bMember, bForMembers) = (Account.a_vGuild != null, eKind >= Frame.Management);
        if (eKind is not (Frame.Notice or Frame.InnerFrameNone))
        {
            m_vCurrView = m_vGuildBaseViews[bMember ? 1 : 0];
            m_vCurrView.a_eInnerFrame =
                bMember == bForMembers ? KQ_GuildChartDataMgr.m_eShowInnerFrame
                : bMember ? Frame.Management
                : Frame.Search;
        }

        DoUserInfomationEnd();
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
        Array.ForEach(vPanels, vPanel => vPanel.OrNull()?.Owner.SetActive(vPanel == m_vCurrView));
        m_vCurrView.OrNull()?.ResetView(this);
    }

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
        hash.Add(Account.a_iGuildMemberNews);
        hash.Add(OwnGuildNo);
        hash.Add(Account.a_vGuild?.a_iHonor ?? 0);
        hash.AddServerDate();
    }

    public override void Redraw()
    {
        base.Redraw();
        if (m_vCurrView.Exists() && m_iShownGuild != OwnGuildNo)
            InitView(Account.a_vGuild != null ? Frame.Management : Frame.Search);
        else if (m_iMemberNews != Account.a_iGuildMemberNews)
            OnGuildLoaded();
        else
            OnGradeChanged();
        m_iMemberNews = Account.a_iGuildMemberNews;

        // The night has brought honour to guild and members.
        var dtDay = Account.GetServerDateNow().Date;
        if (m_dtDay != dtDay && Account.a_vGuild != null)
            Request(Account.DoAPI_GUILD_LOAD(CreateEventDelegate(this, nameof(OnGuildLoaded))));
        m_dtDay = dtDay;
    }

    public void OnGuildLoaded()
    {
        OnGradeChanged();
        RefreshMembers();
    }

    /// <summary>Another member has come or gone.</summary>
    public void RefreshMembers()
    {
        Account.a_vGuildMembers.Clear();
        if (Management is { } vShown)
        {
            vShown.LoadMembers();
        }
        else if (Account.a_vGuild is { } vGuild)
        {
            Request(
                Account.DoAPI_GUILD_LOAD_MEMBER(
                    OwnGuildNo,
                    0,
                    vGuild.a_iHonor,
                    CreateEventDelegate(m_vCurrView, nameof(KQ_GuildBaseView.OnJustMemeberListUpdateReponse)),
                    null
                )
            );
        }
    }

    public void OnPositionChanged(KQ_GuildMemberPositionType ePosition)
    {
        // A new owner unseats the former one, whom no notice names, and the own rights may be among those that have
        // changed.
        var bNewOwner = ePosition == KQ_GuildMemberPositionType.owner;
        if (bNewOwner)
            m_vGuildMemberMgrCTRL.Owner.SetActive(false);

        if (bNewOwner || Management != null)
            RefreshMembers();
    }

    public void OnGradeChanged()
    {
        (m_vCurrView.OrNull() as KQ_GuildBaseViewJoinOk)?.ResetGuildExp();
        Management?.FollowHonour();
    }

    /// <summary>A guild, request or invitation in it is no longer there. Members are told by notices.</summary>
    public void OnListOutdated()
    {
        if (m_vGuildSignupRequestMgrCtrl.Owner.Active)
            m_vGuildSignupRequestMgrCtrl.Open(m_vCurrView);
        else
            (m_vCurrView.OrNull()?.a_vCurrInnerFrame as KQ_GuildSearchInnerFrame)?.Reload();
    }

    public void OnSettingsSaved()
    {
        m_vGuildSettingMgrCTRL.DoClose();
        Management?.ResetLabels();
        Toast("text_key_guild_settings_saved");
    }

    public void LinkGuild_URL() => OpenURL(Localization.Get(m_strInfoKEY), null);

    public override void OnNewChattingMsgNotify() => m_vChatNewMsgNotify.SetActive(!m_vChattingCTRL.Exists());

    public override void OpenChattingCTRL()
    {
        base.OpenChattingCTRL();
        m_vChatNewMsgNotify.SetActive(false);
    }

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
        if (ShowsProfile || !m_vUserInformationCtrl.Exists() || a_vTopMenu.OrNull() is not { } vBar)
            return;

        var vCopy = CreateProfileHero(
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
        if (!vCopy.Exists())
            return;

        var onClose = CreateEventDelegate(this, nameof(DoUserInfomationEnd));
        (m_lTargetNo, vBar.a_vUserCtrl) = (lAccountNo, vCopy);
        vBar.SetCharacterDetialInfoClose([onClose]);
        vBar.UserInfoActionButtonEnable(lAccountNo != Account.a_lSerialNO, KQ_DetailInfoUserActionType.AddFriend);
        SwitchToProfile(true);
        m_vUserInformationCtrl.Begin(vGEARs, eClass, vCopy.a_vCharacterDB, vCopy, 0, onClose);
    }

    public void DoUserInfomationEnd()
    {
        if (!ShowsProfile)
            return;

        SwitchToProfile(false);
        m_vUserInformationCtrl.OrNull()?.End();
    }

    public void AddFriend() => Request(Account.DoAPI_FRIENDINVITE_GAME(0, m_lTargetNo, null));

    /// <summary>Popups and side panels take the key before it comes here.</summary>
    public override void OnTouchBackButton()
    {
        if (Input.Back && ShowsProfile && !KQ_TutorialMGR.a_inst.m_vTutorialCTRL.Exists())
            DoUserInfomationEnd();
        else
            base.OnTouchBackButton();
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        KQ_ResMGR.a_inst.a_vNetworkCtrl.ResetMapID(0);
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

    // Who gives the load up still sees what the sign-in has told.
    private IEnumerator Open(Frame eKind)
    {
        yield return Account.DoAPI_GUILD_LOAD(null);
        InitView(eKind);
    }

    private void SwitchToProfile(bool bProfile)
    {
        foreach (var (iPlace, vLayer) in m_vUserInfoLayer.Index())
            vLayer.SetActive(iPlace >= LayersWithoutProfile == bProfile);
        a_vTopMenu!.a_eMenuType = bProfile ? KQ_MenuStyle.GuildUserInfo : KQ_MenuStyle.Guild;
        a_vTopMenu.ResetMenuStyle();
    }
}
