namespace Orvane.Game;

/// <summary>Methods that several parts of the guild screen need.</summary>
internal static class GuildUiHelper
{
    /// <summary>
    /// Text key of a format that shows its value unchanged. Texts that players have written are shown as this value,
    /// because a brace in them would otherwise be read as a placeholder.
    /// </summary>
    public const string PlainFormatKey = "text_key_ui_format_val";

    /// <summary>
    /// Status in the reply to a join request or invitation if the player has become a member. Otherwise, the request or
    /// invitation is waiting for an answer.
    /// </summary>
    public const int JoinedStatus = 1;

    public static int OwnGuildNo => Account.a_vGuildPersonalInfo.a_iGuildNo;

    public static KQ_GuildMemberPositionType OwnPosition => Account.a_vGuildPersonalInfo.a_ePosition;

    /// <summary>
    /// Starts a web call. It runs on the account, so that it continues if the row or panel that has started it is
    /// destroyed.
    /// </summary>
    public static void StartRequest(IEnumerator vCall) => Account.Start(vCall);

    /// <summary>Shows a message that the player has to close.</summary>
    public static void ShowMessage(string strKEY, params object[] vValues) =>
        KQ_UIBase.a_vCurrentUI.OrNull()?.ShowMessage(FormatMessage(strKEY, vValues));

    /// <summary>Shows a message that also closes by itself after a few seconds.</summary>
    public static void ShowBriefMessage(string strKEY, params object[] vValues) =>
        KQ_UIBase.a_vCurrentUI.OrNull()?.ShowBriefMessage(FormatMessage(strKEY, vValues));

    /// <summary>Shows a line of text that closes by itself and has no buttons.</summary>
    public static void ShowToast(string strKEY, params object[] vValues) =>
        KQ_UIBase.a_vCurrentUI.OrNull()?.SimpleMessageBox(FormatMessage(strKEY, vValues));

    /// <summary>Asks a question with two answers.</summary>
    public static void AskToConfirm(Callback? onOK, string strKEY, params object[] vValues) =>
        KQ_UIBase.a_vCurrentUI.OrNull()?.AskToConfirm(FormatMessage(strKEY, vValues), onOK);

    /// <summary>Asks whether to do something that cannot be undone. The keyboard focus starts on "Cancel".</summary>
    public static void AskAboutLoss(Callback? onOK, string strKEY, params object[] vValues) =>
        KQ_MessageBoxCtrl.MarkFirstButtonAsDangerous(
            KQ_UIBase.a_vCurrentUI.OrNull()?.AskToConfirm(FormatMessage(strKEY, vValues), onOK)
        );

    /// <summary>
    /// Tells all members that the player has joined the guild. The message uses the session of the chat channel,
    /// because the player has no session with the guild yet.
    /// </summary>
    public static void AnnounceEntry(int iGuildNo)
    {
        Sounds.Play("ui_reward");
        KQ_ResMGR
            .a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.CHAT_CHANNEL)
            ?.SendCS_GUILD_REQ((byte)KQ_GuildCSAction.join, Account.a_lSerialNO, iGuildNo, Account.a_strNickName);
    }

    /// <summary>Destroys the object of a row or popup.</summary>
    public static void DestroyObjectOf(Component vComponent) =>
        KQ_UIBase.a_vCurrentUI.OrNull()?.DestroyUI(vComponent.Owner);

    /// <summary>Shows a guild's symbol.</summary>
    /// <param name="vSprites">[0] mark, [1] frame.</param>
    public static void ShowSymbol(int iSymbol, Sprite?[] vSprites) =>
        KQ_UIBase.a_vCurrentUI.OrNull()?.ResetGuildSymbol(iSymbol, vMark: vSprites.At(0), vFrame: vSprites.At(1));

    /// <summary>
    /// Returns the name of the stage that a basic guild value refers to, or nothing if there is no such stage.
    /// </summary>
    public static string StageNameOf(KQ_GuildBasicType eStage)
    {
        var iStage = KQ_GuildChartDataMgr.Basic(eStage);
        var vStage = KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, iStage);
        return Localization.Get(vStage?.a_strNameKey);
    }

    /// <summary>
    /// Returns whether any hero of the account has cleared the stage that a basic guild value refers to.
    /// </summary>
    public static bool HasCleared(KQ_GuildBasicType eStage)
    {
        var iStage = KQ_GuildChartDataMgr.Basic(eStage);
        for (byte btSlot = 0; btSlot < KQ_AccountCtrl.m_btSlotCount; btSlot++)
        {
            var vRecord = Account.GetCharDB(btSlot)?.GetStageDB(iStage);
            if (vRecord?.GetBestRank() < KQ_StageResult.Count)
                return true;
        }

        return false;
    }

    /// <summary>
    /// Puts values into a text. Texts among the values are escaped, so that colour tags which players have written into
    /// names are shown and not applied.
    /// </summary>
    private static string FormatMessage(string strKEY, object[] vValues)
    {
        var vEscaped = Array.ConvertAll(vValues, vValue =>
            vValue is string strText ? ColourTags.Escape(strText) : vValue
        );
        return Localization.Format(strKEY, vEscaped);
    }
}
