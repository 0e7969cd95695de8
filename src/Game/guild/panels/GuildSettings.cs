using static Orvane.Game.GuildUiHelper;
using static Orvane.Game.KQ_GuildChartDataMgr;

namespace Orvane.Game;

/// <summary>Side panel with two tabs: the guild's settings, and the requests to join it.</summary>
public class KQ_GuildSettingMgrCtrl : KQ_SimpleComp
{
    /// <summary>Contents of the tabs. The panel opens on the first tab.</summary>
    [Needed]
    public KQ_GuildPopupTabView[] m_vPopupTabView = [];

    /// <summary>Buttons of the tabs, in the order of <see cref="m_vPopupTabView"/>.</summary>
    [Needed]
    public Button[] m_vTabToggle = [];

    private KQ_GuildPopupTabView? m_vCurrentTabView;

    /// <summary>
    /// True if the player is the only member. Only then can an owner leave the guild, and that deletes the guild.
    /// </summary>
    public static bool a_CanDestroy => Account.a_vGuildMembers.Count == 1;

    public void ResetCTRL()
    {
        Owner.SetActive(true);
        m_vCurrentTabView = null;
        OnTabChagne(m_vPopupTabView[0]);
    }

    /// <summary>Selects a tab and shows its content. Selecting the current tab again does nothing.</summary>
    public void OnTabChagne(KQ_GuildPopupTabView? vTabView)
    {
        if (vTabView == null || vTabView == m_vCurrentTabView)
            return;

        m_vCurrentTabView = vTabView;
        foreach (var (vContent, vTab) in m_vPopupTabView.Zip(m_vTabToggle))
        {
            var bIsSelected = vContent == vTabView;
            vTab.Chosen = bIsSelected;
            vContent.Owner.SetActive(bIsSelected);
        }

        vTabView.ResetTabView();
    }

    public void DoClose() => Owner.SetActive(false);
}

/// <summary>Content of one tab of a side panel.</summary>
public abstract class KQ_GuildPopupTabView : KQ_SimpleComp
{
    /// <summary>Called when the player opens the tab.</summary>
    public abstract void ResetTabView();
}

/// <summary>
/// Tab with the guild's conditions for new members, its description, and the button that leaves or deletes the guild.
/// </summary>
public class KQ_GuildSettingFrame : KQ_GuildPopupTabView, ILiveView
{
    [Needed]
    public GuildConditions m_vConditions = null!;

    [Needed]
    public TextField m_vDescriptionInput = null!;

    [Needed]
    public Label m_vDescriptionLength = null!;

    [Needed]
    public LocalizedLabel m_vLeaveCaption = null!;

    /// <summary>Shown to members who may change the settings.</summary>
    [Needed]
    public SceneObject m_vEditing = null!;

    /// <summary>Shown to all other members instead of <see cref="m_vEditing"/>.</summary>
    [Needed]
    public SceneObject m_vReading = null!;

    /// <summary>Shows the guild's current settings. Changes that have not been saved are lost.</summary>
    public override void ResetTabView()
    {
        if (Account.a_vGuild is not { } vGuild)
            return;

        m_vConditions.Show(vGuild);
        m_vDescriptionInput.MaxLength = Basic(KQ_GuildBasicType.GuildDescriptionMaxLen);
        m_vDescriptionInput.Text = vGuild.a_strDescription;
        UpdateDescriptionLength(m_vDescriptionInput);
        Redraw();
    }

    public void AddShownValues(ref StateHash hash)
    {
        hash.Add((long)OwnPosition);
        hash.Add(KQ_GuildSettingMgrCtrl.a_CanDestroy);
    }

    /// <summary>
    /// Shows the controls that the player's position allows. What the player has already written or chosen stays.
    /// </summary>
    public void Redraw()
    {
        var bEditable = HasRight(OwnPosition, KQ_GuildAuthorityType.Setting);

        // If the player has lost the right to edit, their changes would look like the guild's settings. Show those
        // again.
        if (!bEditable && Account.a_vGuild is { } vGuild)
            m_vConditions.Show(vGuild);

        m_vConditions.Editable = bEditable;
        m_vEditing.SetActive(bEditable);
        m_vReading.SetActive(!bEditable);
        ResetLocalizeKEY(
            m_vLeaveCaption,
            KQ_GuildSettingMgrCtrl.a_CanDestroy ? "text_key_ui_guild_destroy" : "text_key_ui_guild_secede"
        );
    }

    public void UpdateDescriptionLength(TextField vInput) =>
        ResetFormatKEY(m_vDescriptionLength, "text_key_ui_format_val_per_val", vInput.Text.Length, vInput.MaxLength);

    public void OnSettingApply(TextField vInput) =>
        AskToConfirm(
            CreateEventDelegate(this, nameof(DoSetteingChange), vInput.Text.Trim()),
            "text_key_ui_guild_Infochange_ask"
        );

    public void DoSetteingChange(string strDescription)
    {
        var (iRegion, btType, btLevel) = m_vConditions.Chosen;
        StartRequest(Account.DoAPI_GUILD_SAVE_INFORMATION(iRegion, btType, btLevel, strDescription));
    }

    public void OnSecedeOrDestroy() =>
        AskAboutLoss(CreateEventDelegate(this, nameof(SendAPI)), "text_key_ui_delete_guild_message");

    /// <summary>
    /// Leaves the guild. An owner can only do this as the last member, and then the service deletes the guild.
    /// </summary>
    public void SendAPI()
    {
        var bIsOwner = OwnPosition == KQ_GuildMemberPositionType.owner;
        if (bIsOwner && !KQ_GuildSettingMgrCtrl.a_CanDestroy)
        {
            ShowMessage("text_key_ui_guild_dont_secede");
            return;
        }

        StartRequest(
            Account.DoAPI_GUILD_SAVE_MEMBER(
                GuildMemberAction.Remove,
                OwnGuildNo,
                Account.a_lSerialNO,
                btGrade: 0,
                iSkillID: 0,
                CreateEventDelegate(this, nameof(OnSecedeOrDestroyResult))
            )
        );
    }

    /// <summary>
    /// Tells the members that the player has left. The notice that comes back also removes the guild from the account.
    /// </summary>
    public void OnSecedeOrDestroyResult() =>
        KQ_GuildUI.SendCS_GUILD_REQ(KQ_GuildCSAction.secede, Account.a_lSerialNO, OwnGuildNo, Account.a_strNickName);
}

/// <summary>Tab with the players who have asked to join the guild.</summary>
public class KQ_GuildRequestFrame : KQ_GuildPopupTabView, ILiveView
{
    [Needed]
    public GuildList m_vList = null!;

    public void AddShownValues(ref StateHash hash)
    {
        hash.Add(Account.a_iGuildRequestVersion);
        hash.Add((long)OwnPosition);
    }

    /// <summary>Loads the requests again. The old list stays until the reply has come.</summary>
    public void Redraw()
    {
        // If there are no requests left, the service's reply would not be passed on to this tab.
        if (Account.a_iGuildRequests == 0)
            m_vList.Clear();
        else
            Load();
    }

    public override void ResetTabView()
    {
        m_vList.Clear();
        Load();
    }

    /// <summary>Lists the players who have asked to join, unless the list is outdated.</summary>
    /// <param name="iVersion">
    /// Value of <see cref="KQ_AccountCtrl.a_iGuildRequestVersion"/> when this list was asked for.
    /// </param>
    public void DoGuildManagement(KQ_GuildUserDATA[] vPlayers, int iVersion)
    {
        // The requests have changed since this list was asked for, and a newer one is on its way.
        if (iVersion != Account.a_iGuildRequestVersion)
            return;

        var bMayAnswer = HasRight(OwnPosition, KQ_GuildAuthorityType.AccpetOrRefuse);
        m_vList.Show(
            KQ_GuildPlayerListItemCtrl.Template,
            vPlayers,
            (KQ_GuildPlayerListItemCtrl vRow, KQ_GuildUserDATA vPlayer) =>
                vRow.ResetITEM(KQ_GuildPlayerListItemType.Request_mgr, OwnGuildNo, vPlayer, bMayAnswer),
            bStaysScrolled: true
        );
    }

    private void Load() =>
        StartRequest(
            Account.DoAPI_GUILD_LOAD_ASK(
                OwnGuildNo,
                CreateEventDelegate(this, nameof(DoGuildManagement), null, Account.a_iGuildRequestVersion)
            )
        );
}
