using static Orvane.Game.GuildUiHelper;
using static Orvane.Game.KQ_GuildChartDataMgr;

namespace Orvane.Game;

/// <summary>The panel of the guild's settings and of the requests to join it.</summary>
public class KQ_GuildSettingMgrCtrl : KQ_SimpleComp
{
    /// <summary>It opens on the first.</summary>
    [Needed]
    public KQ_GuildPopupTabView[] m_vPopupTabView = [];

    [Needed]
    public Button[] m_vTabToggle = [];

    private KQ_GuildPopupTabView? m_vCurrentTabView;

    /// <summary>An owner leaves only when he is alone, and the guild ends with that.</summary>
    public static bool a_CanDestroy => Account.a_vGuildMembers.Count == 1;

    public void ResetCTRL()
    {
        Owner.SetActive(true);
        m_vCurrentTabView = null;
        OnTabChagne(m_vPopupTabView[0]);
    }

    public void OnTabChagne(KQ_GuildPopupTabView? vTabView)
    {
        if (vTabView == null || vTabView == m_vCurrentTabView)
            return;

        m_vCurrentTabView = vTabView;
        foreach (var (vOne, vTab) in m_vPopupTabView.Zip(m_vTabToggle))
            vOne.Owner.SetActive(vTab.Chosen = vOne == vTabView);
        vTabView.ResetTabView();
    }

    public void DoClose() => Owner.SetActive(false);
}

/// <summary>A tab of a side panel.</summary>
public abstract class KQ_GuildPopupTabView : KQ_SimpleComp
{
    public abstract void ResetTabView();
}

/// <summary>The guild's conditions and description, and the way out of it.</summary>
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

    /// <summary>What only those see who may change the settings, and what the others see in its place.</summary>
    [Needed]
    public SceneObject m_vEditing = null!,
        m_vReading = null!;

    private Settings m_vShown = null!;

    public override void ResetTabView()
    {
        if (Account.a_vGuild is not { } vGuild)
            return;

        m_vShown = Settings.Of(vGuild);
        m_vConditions.Show(vGuild);
        (m_vDescriptionInput.MaxLength, m_vDescriptionInput.Text) = (
            Basic(KQ_GuildBasicType.GuildDescriptionMaxLen),
            vGuild.a_strDescription
        );
        UpdateDescriptionLength(m_vDescriptionInput);
        Redraw();
    }

    public void AddShownValues(ref StateHash hash)
    {
        hash.Add((long)OwnPosition);
        hash.Add(KQ_GuildSettingMgrCtrl.a_CanDestroy);
    }

    /// <summary>What may be done here. What was written stays.</summary>
    public void Redraw()
    {
        var bEditable = HasRight(OwnPosition, KQ_GuildAuthorityType.Setting);
        if (!bEditable && Account.a_vGuild is { } vGuild)
            m_vConditions.Show(vGuild);
        m_vEditing.SetActive(m_vConditions.Editable = bEditable);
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
        Request(Save(m_vShown, new Settings(iRegion, btType, btLevel, strDescription)));
    }

    public void OnSecedeOrDestroy() =>
        AskToConfirm(CreateEventDelegate(this, nameof(SendAPI)), "text_key_ui_delete_guild_message");

    public void SendAPI()
    {
        if (OwnPosition == KQ_GuildMemberPositionType.owner && !KQ_GuildSettingMgrCtrl.a_CanDestroy)
        {
            ShowMessage("text_key_ui_guild_dont_secede");
        }
        else
        {
            Request(
                Account.DoAPI_GUILD_SAVE_MEMBER(
                    GuildMemberAction.Remove,
                    OwnGuildNo,
                    Account.a_lSerialNO,
                    0,
                    0,
                    CreateEventDelegate(this, nameof(OnSecedeOrDestroyResult))
                )
            );
        }
    }

    public void OnSecedeOrDestroyResult() =>
        KQ_GuildUI.SendCS_GUILD_REQ(KQ_GuildCSAction.secede, Account.a_lSerialNO, OwnGuildNo, Account.a_strNickName);

    // All settings travel together, and another officer may have changed some since these were shown.
    private static IEnumerator Save(Settings vShown, Settings vWanted)
    {
        yield return Account.DoAPI_GUILD_LOAD(null);
        if (!Account.IsSyncAPI() || Account.m_bAPIResultFail || Account.a_vGuild is not { } vGuild)
            yield break;

        var vNewest = Settings.Of(vGuild);
        yield return Account.DoAPI_GUILD_SAVE_INFORMATION(
            vWanted.Region != vShown.Region ? vWanted.Region : vNewest.Region,
            vWanted.Type != vShown.Type ? vWanted.Type : vNewest.Type,
            vWanted.Level != vShown.Level ? vWanted.Level : vNewest.Level,
            vWanted.Description != vShown.Description ? vWanted.Description : vNewest.Description
        );
    }

    private sealed record Settings(int Region, byte Type, byte Level, string Description)
    {
        public static Settings Of(IGuildFacts vGuild) =>
            new(
                vGuild.a_iGuildRecruitRegion,
                (byte)vGuild.a_eGuildRecruitType,
                vGuild.a_btGuildRecruitLevel,
                vGuild.a_strDescription
            );
    }
}

/// <summary>The players who have asked to join.</summary>
public class KQ_GuildRequestFrame : KQ_GuildPopupTabView, ILiveView
{
    [Needed]
    public GuildList m_vList = null!;

    public void AddShownValues(ref StateHash hash)
    {
        hash.Add(Account.a_iGuildRequestNews);
        hash.Add((long)OwnPosition);
    }

    /// <summary>What is listed stays until the reply has come.</summary>
    public void Redraw()
    {
        // No reply comes when nobody asks any more.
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

    /// <summary>Opening the tab has emptied the list, so that it begins at its start.</summary>
    public void DoGuildManagement(KQ_GuildUserDATA[] vPlayers, int iNews)
    {
        // By now somebody else has asked or been answered, and the list is empty or on its way anew.
        if (iNews != Account.a_iGuildRequestNews)
            return;

        var bMayAnswer = HasRight(OwnPosition, KQ_GuildAuthorityType.AccpetOrRefuse);
        m_vList.Show(
            KQ_GuildPlayerListItemCtrl.Template,
            vPlayers,
            (KQ_GuildPlayerListItemCtrl vRow, KQ_GuildUserDATA vPlayer) =>
                vRow.ResetITEM(KQ_GuildPlayerListItemType.Request_mgr, OwnGuildNo, vPlayer, bMayAnswer),
            bSameList: true
        );
    }

    private void Load() =>
        Request(
            Account.DoAPI_GUILD_LOAD_ASK(
                OwnGuildNo,
                CreateEventDelegate(this, nameof(DoGuildManagement), null, Account.a_iGuildRequestNews)
            )
        );
}
