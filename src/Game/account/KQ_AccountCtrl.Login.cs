using System.Diagnostics.CodeAnalysis;

namespace Orvane.Game;

// The first part of loading the account: the login, the nickname, whether another device plays the account, and its
// data.
public partial class KQ_AccountCtrl
{
    // Special values of the game database. All others name the database with the account.
    public const byte ServiceInMaintenance = 0;
    public const byte AccountIsBlocked = 255;

    // Error codes of a new nickname.
    public const int NotLoggedIn = -1;
    private const int NameIsNotSaved = -2;
    public const int NameIsTaken = -3;
    public const int NameIsNotAllowed = -4;

    private string m_strSuggestedName = "";

    /// <summary>Reads who the player is and where the room server is.</summary>
    public virtual void OnAPI_LOGIN(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!CheckLoad(vRESULT, bERROR, STEP.API_LOGIN))
            return;

        var vRow = vRESULT["table0"]?[0];

        // The number of the account's database, or the reason why the player cannot log in.
        var btGameDB = KQ_JSONCtrl.GetBYTE(vRow, m_strGameDBKEY);
        if (btGameDB is ServiceInMaintenance or AccountIsBlocked)
        {
            RefuseLogin(btGameDB);
            return;
        }

        var lSerialNO = KQ_JSONCtrl.GetLONG(vRow, "Serial No");
        SetSerial(lSerialNO);
        m_strGameDB = btGameDB.ToString("D2");
        SetServerDateNow(KQ_JSONCtrl.GetDateTime(vRow, "Now"));
        var bHasAccount = lSerialNO > 0;
        if (!bHasAccount)
        {
            RetryLOAD(ConnectError, STEP.API_LOGIN);
            return;
        }

        SetElapsedDays(KQ_JSONCtrl.GetINT(vRow, "PassDays"));
        m_bVIP = KQ_JSONCtrl.GetBYTE(vRow, "VIP") == 1;

        // The same server has all rooms: those of the game and those of the chat.
        var strAddress = KQ_JSONCtrl.Get(vRow, "Game IP");
        var iPort = KQ_JSONCtrl.GetINT(vRow, "Port");
        for (var eGroup = GROUP_TYPE.GAME_ROOM; eGroup < GROUP_TYPE.COUNT; eGroup++)
            KQ_ResMGR.a_inst.a_vNetworkCtrl.SetConnectionInfo(eGroup, strAddress, iPort);

        m_eSTEP = STEP.API_LOAD_NICKNAME;
    }

    /// <summary>Reads the nickname, or asks a new player for one.</summary>
    public virtual void OnAPI_LOAD_NICKNAME(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!CheckLoad(vRESULT, bERROR, STEP.API_LOAD_NICKNAME))
            return;

        // The reply always contains the regions of guilds, because new players need them, too.
        KQ_GuildChartDataMgr.ArrageGuildRegionData(vRESULT["table1"]);
        var bHasNickname = GetResultCode(vRESULT) == 0;
        if (!bHasNickname)
        {
            m_strNickName = "";
            RetryNICKNAME(Localization.Get("text_key_ui_newid_msg"));
            return;
        }

        m_strNickName = KQ_JSONCtrl.Get(vRESULT["table0"]?[0], "Nick Name", "");
        m_eSTEP = STEP.API_LOAD_ACCOUNT;
    }

    /// <summary>Continues with the new nickname, or asks for another one if it is taken or not allowed.</summary>
    public virtual void OnAPI_SAVE_NICKNAME(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!CheckLoad(vRESULT, bERROR, STEP.API_SAVE_NICKNAME))
            return;

        switch (GetResultCode(vRESULT))
        {
            case NameIsNotAllowed:
                OnFilterNICKNAME(Localization.Get("text_key_ui_filter_nick_msg"));
                break;
            case NameIsTaken:
                RetryNICKNAME(Localization.Get("text_key_ui_retry_nick_msg"));
                break;
            case NameIsNotSaved:
                RetryLOAD(ConnectError, STEP.API_SAVE_NICKNAME);
                break;
            case NotLoggedIn:
                RetryLOAD(ConnectError, STEP.API_LOGIN);
                break;
            default:
                m_eSTEP = STEP.API_LOAD_ACCOUNT;
                break;
        }
    }

    /// <summary>Reads the account. If another device was playing it, asks whether to continue here.</summary>
    public virtual void OnAPI_LOAD_ACCOUNT(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!IsValidReply(vRESULT, bERROR) || vRESULT["table0"]?[0] is not { } vRow)
        {
            RetryLOAD(ConnectError, STEP.API_LOAD_ACCOUNT);
            return;
        }

        // LoadAccount refuses data of another API version, unless the version is 0.
        m_lVerAPI = 0;
        LoadAccount(vRow);
        KQ_TutorialMGR.a_inst.a_iLearned = KQ_JSONCtrl.GetINT(vRow, "Lessons");

        var bIsPlayedHere = KQ_JSONCtrl.Get(vRow, m_strDeviceIDKEY) == Device.Current.Id;
        if (bIsPlayedHere)
            m_eSTEP = STEP.API_LOAD_DATA;
        else
            AskOrQuit(Localization.Get("text_key_change_device"), ContinueKEY, STEP.API_CHANGE_DEVICE);
    }

    /// <summary>
    /// Loads the account's data if this device has taken the account over from another one. Otherwise offers a retry.
    /// </summary>
    public virtual void OnAPI_CHANGE_DEVICE(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        const int AccountNotFound = -1;
        const int NotSaved = -2;

        if (!CheckLoad(vRESULT, bERROR, STEP.API_CHANGE_DEVICE))
            return;

        switch (GetResultCode(vRESULT))
        {
            case AccountNotFound:
                RetryLOAD(ConnectError, STEP.API_LOAD_ACCOUNT);
                break;
            case NotSaved:
                RetryLOAD(ConnectError, STEP.API_CHANGE_DEVICE);
                break;
            default:
                m_eSTEP = STEP.API_LOAD_DATA;
                break;
        }
    }

    /// <summary>Reads the heroes with their items, skills, stages and missions.</summary>
    public virtual void OnAPI_LOAD_DATA(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!ReadTablePairs(vRESULT, bERROR, STEP.API_LOAD_DATA))
            return;

        KeepUnpaidEarnings();

        // The login has closed the chat of the guild. This opens it again, because the player may ignore a failure of
        // the next step.
        ConnectToGuildChat();
        m_eSTEP = STEP.API_GUILD_LOAD;
    }

    /// <summary>Asks a new player for a nickname, or for another one if the first was refused.</summary>
    public void RetryNICKNAME(string strMSG)
    {
        var strText = GetNameToBeginWith();

        // ResetNICKNAME gets the text field of the edit box in place of the null.
        var onConfirmed = CreateEventDelegate(this, nameof(ResetNICKNAME), [null]);
        CurrentScreen?.EditBox(
            strMSG,
            "text_key_ui_ok",
            onConfirmed,
            strTitleKEY: "text_key_ui_nickname_title",
            strText: strText
        );
        m_eSTEP = STEP.Wait;
    }

    /// <summary>
    /// Returns the text that the field for the nickname contains at first. Typing is hard with a gamepad, so those
    /// players get a new suggestion. A name that the player has typed stays, so that they can correct it.
    /// </summary>
    private string GetNameToBeginWith()
    {
        var bHasTypedName = m_strNickName != "" && m_strNickName != m_strSuggestedName;
        if (bHasTypedName || !Input.IsUsingGamepad)
            return m_strNickName;

        m_strSuggestedName = CreateRandomName();
        return m_strSuggestedName;
    }

    private static string CreateRandomName()
    {
        var strName = Localization.Get($"text_key_raid_bot_name_0{KQ_Util.Random(8)}");
        return $"{strName}{KQ_Util.Random(100, 1000)}";
    }

    public void OnFilterNICKNAME(string strMSG) => RetryNICKNAME(strMSG);

    /// <summary>Returns true if the reply is valid. Otherwise asks the player whether to retry or to quit.</summary>
    private bool CheckLoad([NotNullWhen(true)] JsonNode? vRESULT, bool bERROR, STEP eSTEP)
    {
        if (IsValidReply(vRESULT, bERROR))
            return true;

        RetryLOAD(ConnectError, eSTEP);
        return false;
    }

    /// <summary>
    /// Returns true if the reply is valid. Otherwise asks the player whether to retry or to ignore it.
    /// </summary>
    private bool CheckOptionalLoad([NotNullWhen(true)] JsonNode? vRESULT, bool bERROR, STEP eSTEP)
    {
        if (IsValidReply(vRESULT, bERROR))
            return true;

        RetryLOAD_UI(ConnectError, eSTEP);
        return false;
    }

    /// <summary>
    /// Reads the tables of the account. They come in pairs: the first names the type, and the second has the rows.
    /// Returns false, and offers a retry, if the reply is not valid.
    /// </summary>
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
    /// The hero of the stage that is being played, if the service does not know yet what they have earned there and
    /// which potions they have used. Otherwise null.
    /// </summary>
    private KQ_CharacterDB? HeroWithUnpaidEarnings
    {
        get
        {
            if (m_bAPI_PVE_STAGE_RESULT)
                return null;

            var vHero = Stage?.a_vMainChar.OrNull()?.a_vCharacterDB;
            return vHero is { m_bEarningsSubmitted: false } ? vHero : null;
        }
    }

    /// <summary>
    /// Keeps what a hero has earned in the current stage when the account is loaded again. The service pays a part of
    /// it during the stage, and the rest at the end, so the loaded data lacks the rest.
    /// </summary>
    private void KeepUnpaidEarnings()
    {
        if (Stage is not { } vStage || HeroWithUnpaidEarnings is not { } vHero)
            return;

        var iSlot = Array.FindIndex(m_vCHARs, vLoaded => vLoaded?.a_lSerialNO == vHero.a_lSerialNO);
        if (iSlot < 0)
            return;

        var lLoadedEXP = m_vCHARs[iSlot]!.a_lEXP;
        m_vCHARs[iSlot] = vHero;

        // The hero may lack experience of an earlier stage, if the service's reply was lost.
        var vPanel = vStage.a_vGamePanel.OrNull();
        vPanel?.CorrectExp(vHero, lLoadedEXP);

        // The loaded gold contains what the service has already paid for this stage. Take that off, because the end of
        // the stage adds all of its gold.
        a_lGold -= vPanel?.GetSavedGold() ?? 0;

        // The service does not know yet how many potions the hero has used in this stage.
        a_iHPPotion = Math.Max(0, a_iHPPotion - m_iUsePotionCount);
    }

    /// <summary>Tells the player why they cannot log in.</summary>
    private void RefuseLogin(byte btReason)
    {
        m_eSTEP = STEP.Wait;
        if (btReason == ServiceInMaintenance)
        {
            CurrentScreen?.DoMaintenanceMSG();
            return;
        }

        var vMessage = CurrentScreen?.MessageBox(
            KQ_MBType.OneButton,
            Localization.Get("text_key_bad_user"),
            ["text_key_ui_quit"],
            [
                [QuitCallback()],
            ]
        );
        KQ_MessageBoxCtrl.RequireAnswer(vMessage);
    }

    /// <summary>
    /// Sets the number of the account. If it is another one than before, clears what belongs to the old one.
    /// </summary>
    private void SetSerial(long lSerialNO)
    {
        if (lSerialNO != m_lSerialNO)
            ForgetAccount();

        m_lSerialNO = lSerialNO;
    }

    /// <summary>
    /// Clears everything that belongs to the account, because another player is signing in. Loading the new account is
    /// not enough: where it has no value, the old one would stay.
    /// </summary>
    private void ForgetAccount()
    {
        m_vResources.Clear();
        m_vKeyChargeTime.Clear();
        Array.Clear(m_vCHARs);
        m_iLevelupMail = 0;
        m_iUsePotionCount = 0;
        a_bHasCostumes = false;
        ForgetGuild();
        KQ_MailMGR.a_inst.LoadMailData(JsonNode.Array());
        LoadMISSIONs(JsonNode.Array());
        ForgetChat();
        ForgetMercenaries();
        KQ_AccountMGR.a_inst.a_vContinuityReward = null;
        KQ_ShiftItemMGR.a_inst.ClearCache();
        KQ_ResMGR.a_inst.a_iCurrentStageID = 0;
        KQ_ResMGR.a_eRightTopNotify = KQ_RightTopNotify.none;
        KQ_UIBase.HideNewSkillMark();

        // At the first sign-in after the start, the settings were just read from the file. They may be those of the
        // same player, so keep them.
        var bIsFirstSignIn = m_lSerialNO == 0;
        if (!bIsFirstSignIn)
            KQ_ResMGR.a_inst.ForgetPlayer();
    }

    /// <summary>Clears whispers, messages of the guild and half-typed messages, which are private.</summary>
    private static void ForgetChat()
    {
        KQ_ChattingMGR.a_inst.a_vChatLog.Clear();
        KQ_ChattingMGR.a_inst.a_dicBegun.Clear();
    }

    /// <summary>Clears the mercenary titles, and a training whose result is not saved yet.</summary>
    private static void ForgetMercenaries()
    {
        KQ_ResMGR.a_inst.a_bTitleSET = false;
        HasUnsavedTraining = false;
    }
}
