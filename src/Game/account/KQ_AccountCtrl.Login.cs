using System.Diagnostics.CodeAnalysis;

namespace Orvane.Game;

// The first leg of the account load: login, nickname, the device that holds the account, and its tables.
public partial class KQ_AccountCtrl
{
    private const byte ShardInMaintenance = 0;
    private const byte ShardOfBarredAccounts = 255;

    private string m_strSuggestedName = "";

    public virtual void OnAPI_LOGIN(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!CheckLoad(vRESULT, bERROR, STEP.API_LOGIN))
            return;

        var vRow = vRESULT["table0"]?[0];
        var btShard = KQ_JSONCtrl.GetBYTE(vRow, m_strGameDBKEY);
        if (btShard is ShardInMaintenance or ShardOfBarredAccounts)
        {
            RefuseLogin(btShard);
            return;
        }

        AdoptSerial(KQ_JSONCtrl.GetLONG(vRow, "Serial No"));
        m_strGameDB = btShard.ToString("D2");
        SetServerDateNow(KQ_JSONCtrl.GetDateTime(vRow, "Now"));
        if (m_lSerialNO < 1)
        {
            RetryLOAD(ConnectError, STEP.API_LOGIN);
            return;
        }

        SetElapsedDays(KQ_JSONCtrl.GetINT(vRow, "PassDays"));
        m_bVIP = KQ_JSONCtrl.GetBYTE(vRow, "VIP") == 1;
        var strAddress = KQ_JSONCtrl.Get(vRow, "Game IP");
        var iPort = KQ_JSONCtrl.GetINT(vRow, "Port");
        for (var eGroup = GROUP_TYPE.GAME_ROOM; eGroup < GROUP_TYPE.COUNT; eGroup++)
            KQ_ResMGR.a_inst.a_vNetworkCtrl.SetConnectionInfo(eGroup, strAddress, iPort);

        m_eSTEP = STEP.API_LOAD_NICKNAME;
    }

    public virtual void OnAPI_LOAD_NICKNAME(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!CheckLoad(vRESULT, bERROR, STEP.API_LOAD_NICKNAME))
            return;

        // The regions come with either answer: a new player may found a guild before signing in a second time.
        KQ_GuildChartDataMgr.ArrageGuildRegionData(vRESULT["table1"]);
        if (GetResultCode(vRESULT) != 0)
        {
            m_strNickName = "";
            RetryNICKNAME(Localization.Get("text_key_ui_newid_msg"));
            return;
        }

        m_strNickName = KQ_JSONCtrl.Get(vRESULT["table0"]?[0], "Nick Name", "");
        m_eSTEP = STEP.API_LOAD_ACCOUNT;
    }

    public virtual void OnAPI_SAVE_NICKNAME(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!CheckLoad(vRESULT, bERROR, STEP.API_SAVE_NICKNAME))
            return;

        switch (GetResultCode(vRESULT))
        {
            case -4:
                OnFilterNICKNAME(Localization.Get("text_key_ui_filter_nick_msg"));
                break;
            case -3:
                RetryNICKNAME(Localization.Get("text_key_ui_retry_nick_msg"));
                break;
            case -2:
                RetryLOAD(ConnectError, STEP.API_SAVE_NICKNAME);
                break;
            case -1:
                RetryLOAD(ConnectError, STEP.API_LOGIN);
                break;
            default:
                m_eSTEP = STEP.API_LOAD_ACCOUNT;
                break;
        }
    }

    public virtual void OnAPI_LOAD_ACCOUNT(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!IsValidReply(vRESULT, bERROR) || vRESULT["table0"]?[0] is not { } vRow)
        {
            RetryLOAD(ConnectError, STEP.API_LOAD_ACCOUNT);
            return;
        }

        // With no version held, the row's own is taken and the row cannot be refused.
        m_lVerAPI = 0;
        LoadAccount(vRow);
        KQ_TutorialMGR.a_inst.a_iLearned = KQ_JSONCtrl.GetINT(vRow, "Lessons");
        if (KQ_JSONCtrl.Get(vRow, m_strDeviceIDKEY) == Device.Current.Id)
            m_eSTEP = STEP.API_LOAD_DATA;
        else
            AskOrQuit(Localization.Get("text_key_change_device"), ContinueKEY, STEP.API_CHANGE_DEVICE);
    }

    public virtual void OnAPI_CHANGE_DEVICE(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!CheckLoad(vRESULT, bERROR, STEP.API_CHANGE_DEVICE))
            return;

        switch (GetResultCode(vRESULT))
        {
            case -1:
                RetryLOAD(ConnectError, STEP.API_LOAD_ACCOUNT);
                break;
            case -2:
                RetryLOAD(ConnectError, STEP.API_CHANGE_DEVICE);
                break;
            default:
                m_eSTEP = STEP.API_LOAD_DATA;
                break;
        }
    }

    public virtual void OnAPI_LOAD_DATA(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!ReadTablePairs(vRESULT, bERROR, STEP.API_LOAD_DATA))
            return;

        ResumeRun();

        // Signing in again has closed the guild's chat, and the player may do without the load that comes next.
        FollowGuildWithChat();
        m_eSTEP = STEP.API_GUILD_LOAD;
    }

    public void RetryNICKNAME(string strMSG)
    {
        var onOK = CreateEventDelegate(this, nameof(ResetNICKNAME), [null]);

        // Whoever has no letters at hand gets a name, and another one if that is taken. What he has written himself he
        // may mend.
        var bSuggest = Input.IsUsingGamepad && (m_strNickName == "" || m_strNickName == m_strSuggestedName);
        var strText = bSuggest ? m_strSuggestedName = SuggestName() : m_strNickName;
        CurrentScreen?.EditBox(
            strMSG,
            "text_key_ui_ok",
            onOK,
            strTitleKEY: "text_key_ui_nickname_title",
            strText: strText
        );
        m_eSTEP = STEP.Wait;
    }

    private static string SuggestName() =>
        $"{Localization.Get($"text_key_raid_bot_name_0{KQ_Util.Random(8)}")}{KQ_Util.Random(100, 1000)}";

    public void OnFilterNICKNAME(string strMSG) => RetryNICKNAME(strMSG);

    /// <summary>False, with the Retry or Quit box open, unless the envelope is good.</summary>
    private bool CheckLoad([NotNullWhen(true)] JsonNode? vRESULT, bool bERROR, STEP eSTEP)
    {
        if (IsValidReply(vRESULT, bERROR))
            return true;

        RetryLOAD(ConnectError, eSTEP);
        return false;
    }

    /// <summary>False, with the Retry or Ignore box open, unless the envelope is good.</summary>
    private bool CheckOptionalLoad([NotNullWhen(true)] JsonNode? vRESULT, bool bERROR, STEP eSTEP)
    {
        if (IsValidReply(vRESULT, bERROR))
            return true;

        RetryLOAD_UI(ConnectError, eSTEP);
        return false;
    }

    // Each even table names the type of the odd one behind it.
    private bool ReadTablePairs(JsonNode? vRESULT, bool bERROR, STEP eSTEP)
    {
        if (!CheckLoad(vRESULT, bERROR, eSTEP))
            return false;

        for (var i = 0; i < vRESULT.Count - 1; i += 2)
        {
            var eType = (KQ_TableType)KQ_JSONCtrl.GetBYTE(vRESULT[$"table{i}"]?[0], m_strTableTypeKEY);
            if (!LoadFromJSON(eType, vRESULT[$"table{i + 1}"]))
            {
                RetryLOAD(ConnectError, eSTEP);
                return false;
            }
        }

        return true;
    }

    /// <summary>
    /// The record of a run that goes on. It holds what that has earned and drunk, which the service does not know yet.
    /// </summary>
    private KQ_CharacterDB? UnpaidFighter =>
        !m_bAPI_PVE_STAGE_RESULT
        && Stage?.a_vMainChar.OrNull()?.a_vCharacterDB is { m_bEarningsSubmitted: false } vFighter
            ? vFighter
            : null;

    /// <summary>
    /// A run that is not paid yet goes on with the record on which it began. Only the gold that its room has saved is
    /// known to the service, and that is paid with the rest.
    /// </summary>
    private void ResumeRun()
    {
        if (
            Stage is not { } vStage
            || UnpaidFighter is not { } vFighter
            || Array.FindIndex(m_vCHARs, vLoaded => vLoaded?.a_lSerialNO == vFighter.a_lSerialNO)
                is not (>= 0 and var iSlot)
        )
        {
            return;
        }

        var lLoadedEXP = m_vCHARs[iSlot]!.a_lEXP;
        m_vCHARs[iSlot] = vFighter;
        vStage.a_vGamePanel.OrNull()?.CorrectExp(vFighter, lLoadedEXP);
        a_lGold -= vStage.a_vGamePanel.OrNull()?.GetSavedGold() ?? 0;
        a_iHPPotion = Math.Max(0, a_iHPPotion - m_iUsePotionCount);
    }

    private void RefuseLogin(byte btShard)
    {
        m_eSTEP = STEP.Wait;
        var vScreen = CurrentScreen;
        if (btShard == ShardInMaintenance)
        {
            vScreen?.DoMaintenanceMSG();
        }
        else
        {
            KQ_MessageBoxCtrl.RequireAnswer(
                vScreen?.MessageBox(
                    KQ_MBType.OneButton,
                    Localization.Get("text_key_bad_user"),
                    ["text_key_ui_quit"],
                    [
                        [QuitCallback()],
                    ]
                )
            );
        }
    }

    // A load replaces only what its rows name, so what the previous account owned must go first.
    private void AdoptSerial(long lSerialNO)
    {
        if (lSerialNO != m_lSerialNO)
            ForgetAccount();
        m_lSerialNO = lSerialNO;
    }

    private void ForgetAccount()
    {
        m_vResources.Clear();
        m_vKeyChargeTime.Clear();
        Array.Clear(m_vCHARs);
        (m_iLevelupMail, m_iUsePotionCount, a_bHasCostumes) = (0, 0, false);
        ForgetGuild();
        KQ_MailMGR.a_inst.LoadMailData(JsonNode.Array());
        LoadMISSIONs(JsonNode.Array());

        // The log holds whispers and the guild's talk, which are not for whoever sits down next, nor is a line that was
        // begun.
        KQ_ChattingMGR.a_inst.a_vChatLog.Clear();
        KQ_ChattingMGR.a_inst.a_dicBegun.Clear();
        KQ_AccountMGR.a_inst.a_vContinuityReward = null;
        KQ_ShiftItemMGR.a_inst.ClearCache();
        KQ_ResMGR.a_inst.a_iCurrentStageID = 0;
        KQ_ResMGR.a_eRightTopNotify = KQ_RightTopNotify.none;
        KQ_ResMGR.a_inst.a_bTitleSET = false;
        KQ_ResMGR.a_inst.a_bMainGame = false;
        KQ_UIBase.ForgetNewSkills();
        if (m_lSerialNO != 0)
            KQ_ResMGR.a_inst.ForgetPlayer();
    }
}
