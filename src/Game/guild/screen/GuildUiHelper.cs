namespace Orvane.Game;

/// <summary>What all parts of the guild screen do alike.</summary>
internal static class GuildUiHelper
{
    /// <summary>
    /// A format that is only its value: players' words go into it, and are never a format themselves.
    /// </summary>
    public const string PlainFormatKey = "text_key_ui_format_val";

    /// <summary>The status with which a request or invitation has ended in membership.</summary>
    public const int NowAMember = 1;

    public static int OwnGuildNo => Account.a_vGuildPersonalInfo.a_iGuildNo;

    public static KQ_GuildMemberPositionType OwnPosition => Account.a_vGuildPersonalInfo.a_ePosition;

    /// <summary>Starts a call on the account, so that it outlives the row or panel that has asked.</summary>
    public static void Request(IEnumerator vCall) => Account.Start(vCall);

    public static void ShowMessage(string strKEY, params object[] vValues) =>
        KQ_UIBase.a_vCurrentUI.OrNull()?.ShowMessage(Word(strKEY, vValues));

    /// <summary>The same in a box that goes by itself.</summary>
    public static void ShowBriefMessage(string strKEY, params object[] vValues) =>
        KQ_UIBase.a_vCurrentUI.OrNull()?.ShowBriefMessage(Word(strKEY, vValues));

    public static void Toast(string strKEY, params object[] vValues) =>
        KQ_UIBase.a_vCurrentUI.OrNull()?.SimpleMessageBox(Word(strKEY, vValues));

    public static void AskToConfirm(Callback? onOK, string strKEY, params object[] vValues) =>
        KQ_UIBase.a_vCurrentUI.OrNull()?.AskToConfirm(Word(strKEY, vValues), onOK);

    /// <summary>Over the chat channel: a newcomer has no guild session yet.</summary>
    public static void AnnounceEntry(int iGuildNo)
    {
        Sounds.Play("ui_reward");
        KQ_ResMGR
            .a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.CHAT_CHANNEL)
            ?.SendCS_GUILD_REQ((byte)KQ_GuildCSAction.join, Account.a_lSerialNO, iGuildNo, Account.a_strNickName);
    }

    public static void Discard(Component vRow) => KQ_UIBase.a_vCurrentUI.OrNull()?.DestroyUI(vRow.Owner);

    public static void DrawSymbol(int iSymbol, Sprite?[] vSprites) =>
        KQ_UIBase.a_vCurrentUI.OrNull()?.ResetGuildSymbol(iSymbol, vSprites.At(0), vSprites.At(1));

    /// <summary>The name of the stage that a basic value asks for; empty when there is no such stage.</summary>
    public static string StageNameOf(KQ_GuildBasicType eStage) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, KQ_GuildChartDataMgr.Basic(eStage))
            is { } vRow
            ? Localization.Get(vRow.a_strNameKey)
            : "";

    /// <summary>By any of the account's heroes.</summary>
    public static bool HasCleared(KQ_GuildBasicType eStage) =>
        Enumerable
            .Range(0, 3)
            .Any(iSlot =>
                Account.GetCharDB((byte)iSlot)?.GetStageDB(KQ_GuildChartDataMgr.Basic(eStage))?.GetBestRank()
                < KQ_StageResult.Count
            );

    private static string Word(string strKEY, object[] vValues) =>
        Localization.Format(
            strKEY,
            Array.ConvertAll(vValues, vValue => vValue is string strText ? ColourTags.Escape(strText) : vValue)
        );
}
