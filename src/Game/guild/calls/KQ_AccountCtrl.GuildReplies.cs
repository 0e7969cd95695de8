namespace Orvane.Game;

// The handlers of the guild calls. They end their update at once: no guild call saves the account or changes a hero's
// stats.
public partial class KQ_AccountCtrl
{
    public void OnGuildErrorMessage(string strMsgKEY)
    {
        ShowMessage(strMsgKEY);
        m_eSTEP = STEP.Completed;
    }

    public void OnAPI_GUILD_RECOMMEND(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        EndGuildStep(GuildReply(vRESULT, bERROR), vReply =>
        {
            var vInviting = GuildRows<KQ_GuildListDATA>(vReply, "table0");
            Array.ForEach(vInviting, vGuild => vGuild.m_eGuildListItemType = KQ_GuildListItemType.Invite);
            KQ_GuildListDATA[] vGuilds =
            [
                .. vInviting,
                .. GuildRows<KQ_GuildListDATA>(vReply, "table1"),
                .. GuildRows<KQ_GuildListDATA>(vReply, "table2"),
            ];
            if (KQ_GuildUI.Current != null && vGuilds.Length > 0)
                RunWithValues(vResponse, [vGuilds]);
        });

    /// <param name="strGuildName">As it was sent, escaped.</param>
    public void OnAPI_GUILD_SEARCH(
        JsonNode? vRESULT,
        bool bERROR,
        string? strERROR,
        string strGuildName,
        Callback? vResponse
    ) => EndGuildStep(GuildReply(vRESULT, bERROR), vReply =>
        {
            if (GuildRows<KQ_GuildListDATA>(vReply, "table0") is [var vFound, ..])
            {
                RunWithValues(vResponse, [vFound]);
            }
            else if (vReply["table0"] != null)
            {
                GuildUiHelper.ShowMessage("text_key_ui_guild_search_error", Uri.UnescapeDataString(strGuildName));
                (
                    KQ_GuildUI.Current?.a_vCurrView.OrNull()?.a_vCurrInnerFrame as KQ_GuildSearchInnerFrame
                )?.OnListRefresh();
            }
        });

    public void OnAPI_GUILD_LOAD_INVITE(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        EndGuildStep(GuildReply(vRESULT, bERROR), vReply =>
            RunWithValues(vResponse, [GuildRows<KQ_GuildListDATA>(vReply, "table0")])
        );

    public void OnAPI_GUILD_SAVE_INVITE(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        EndGuildStep(
            MembershipReply(vRESULT, bERROR)
                .OnError(-103, "text_key_ui_guild_error_103")
                .OnError(-105, "text_key_ui_guild_error_105")
                .OnError(-106, "text_key_ui_guild_error_106")
                .OnError(-107, TellGuildWait)
                .OnError(-1102, () => TellOutdated("text_key_ui_guild_error_1102"))
                .OnError(-1104, () => TellOutdated("text_key_ui_guild_error_1104")),
            vReply =>
            {
                if (vResponse is { Values.Count: > 0 })
                    vResponse.SetValue(vResponse.Values.Count - 1, KQ_JSONCtrl.GetINT(vReply["table1"]?[0], "Status"));
                ExecDelegate(vResponse);
            }
        );

    public void OnAPI_GUILD_CREATE(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        EndGuildStep(
            GuildReply(vRESULT, bERROR)
                .OnError(-2, () => CurrentScreen?.AskToConfirm(Localization.Get("text_key_ui_gold_shortage"), null))
                .OnError(-102, "text_key_ui_guild_error_102")
                .OnError(-103, "text_key_ui_guild_error_103-3")
                .OnError(-104, "text_key_ui_guild_error_104")
                .OnError(-3, TellBound)
                .OnError(-1103, TellBound),
            vReply =>
            {
                OnAPI_RESOURCE_UPDATE(vReply["table1"]);
                Reload();
            }
        );

        // The service knows of a membership or a wait, which this copy may lack.
        void TellBound()
        {
            if (m_vGuildPersonalInfo.a_iDeletedSecond != 0)
                TellGuildWait();
            else
                OnGuildErrorMessage("text_key_ui_guild_error_1103");
            Reload();
        }

        void Reload() =>
            Start(
                DoAPI_GUILD_LOAD(
                    CreateEventDelegate(
                        KQ_GuildUI.Current,
                        nameof(KQ_GuildUI.InitView),
                        KQ_GuildInnerFrameKind.Management
                    )
                )
            );
    }

    public void OnAPI_GUILD_LOAD_MEMBER(
        JsonNode? vRESULT,
        bool bERROR,
        string? strERROR,
        int iGuildNo,
        Callback? vResponse
    ) => EndGuildStep(GuildReply(vRESULT, bERROR), vReply =>
        {
            var vMembers = GuildRows<KQ_GuildMember>(vReply, "table0");
            if (vMembers.Length > 0 && iGuildNo == m_vGuildPersonalInfo.a_iGuildNo)
            {
                a_vGuildMembers.Clear();
                a_vGuildMembers.AddRange(vMembers);
            }

            vResponse?.SetValue(0, vMembers);
            if (vMembers.Length == 0)
                ExecDelegate(vResponse);
            else if (vResponse != null)
                DoAPI_GUILD_LOAD_MEMBERINFO(iGuildNo, vResponse);
        });

    public void OnAPI_GUILD_LOAD_CHARINFO(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        EndGuildStep(GuildReply(vRESULT, bERROR), vReply =>
        {
            if (GuildRows<KQ_GuildCharInfo>(vReply, "table0") is not { Length: > 0 } vHeroes)
                return;

            foreach (var vOwner in vResponse?.Values.ElementAtOrDefault(0) as IGuildHeroOwner[] ?? [])
                vOwner.a_vCharInfo = Array.Find(vHeroes, vHero => vHero.a_lMemberID == vOwner.AccountNo);
            ExecDelegate(vResponse);
        });

    public void OnAPI_GUILD_SAVE_MEMBER(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        EndGuildStep(MembershipReply(vRESULT, bERROR).OnError(-103, "text_key_ui_guild_error_103-2"), vReply =>
        {
            OnAPI_RESOURCE_UPDATE(vReply["table1"]);
            if (vReply["table2"]?[0] is { } vRow)
                m_vGuild?.a_btSkillPoint = KQ_JSONCtrl.GetBYTE(vRow, "Skill Point");
            ExecDelegate(vResponse);
        });

    public void OnAPI_GUILD_LOAD_RANK(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        EndGuildStep(GuildReply(vRESULT, bERROR), vReply =>
        {
            string[] vKEYs = ["Guild Rank", "Guild Honor", "My Honor", "iSecond", "Member Count"];
            if (vReply["table1"]?[0] is { Count: > 0 } vOwn)
            {
                RunWithValues(
                    vResponse,
                    [
                        GuildRows<KQ_GuildRankingDATA>(vReply, "table0"),
                        .. vKEYs.Select(strKEY => KQ_JSONCtrl.GetINT(vOwn, strKEY)),
                    ]
                );
            }
        });

    public void OnAPI_GUILD_LOAD_ASK(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        EndGuildStep(GuildReply(vRESULT, bERROR), vReply =>
        {
            if (vResponse == null || GuildRows<KQ_GuildUserDATA>(vReply, "table0") is not { Length: > 0 } vPlayers)
                return;

            vResponse.SetValue(0, vPlayers);
            Start(DoAPI_GUILD_LOAD_REQUESTUSERINFO(vResponse));
        });

    public void OnAPI_GUILD_LOAD_INVITE_FRIEND(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        EndGuildStep(GuildReply(vRESULT, bERROR), vReply =>
        {
            vResponse?.SetValue(0, GuildRows<KQ_GuildUserDATA>(vReply, "table0"));
            if (vResponse != null)
                Start(DoAPI_GUILD_LOAD_INVITE_FIRENDINFO(vResponse));
        });

    public void OnAPI_GUILD_LOAD_REQUESTUSERINFO(
        JsonNode? vRESULT,
        bool bERROR,
        string? strERROR,
        Callback? vResponse
    ) => EndGuildStep(GuildReply(vRESULT, bERROR), vReply => TakeHeroesOfPlayers(vReply, "Member ID", vResponse));

    public void OnAPI_GUILD_LOAD_INVITE_FRIENDINFO(
        JsonNode? vRESULT,
        bool bERROR,
        string? strERROR,
        Callback? vResponse
    ) => EndGuildStep(GuildReply(vRESULT, bERROR), vReply => TakeHeroesOfPlayers(vReply, "Friend No", vResponse));

    public void OnAPI_GUILD_LOAD_USERINFO(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        EndGuildStep(GuildReply(vRESULT, bERROR).OnError(-1, "text_key_friend_no_hero"), vReply =>
            RunWithValues(
                vResponse,
                [
                    KQ_JSONCtrl.GetLONG(vReply["table0"]?[0], "EXP"),
                    (KQ_ClassType)KQ_JSONCtrl.GetBYTE(vReply["table0"]?[0], "CLASS ID"),
                    vReply.Rows("table1").Select(ReadFriendGear).ToArray(),
                    .. ReadFriendTables(vReply),
                    (KQ_GearSetType)KQ_JSONCtrl.GetBYTE(vReply["table0"]?[0], "Gear Set"),
                ]
            )
        );

    public void OnAPI_GUILD_SAVE_INFORMATION(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        EndGuildStep(
            GuildReply(vRESULT, bERROR)
                .WithoutResultCode()
                .OnError(-1, "text_key_ui_guild_error_001")
                .OnError(-2, "text_key_ui_guild_error_002"),
            _ => { }
        );

    public void OnAPI_GUILD_LOAD_SKILL(
        JsonNode? vRESULT,
        bool bERROR,
        string? strERROR,
        int iGuildNo,
        int iHonor,
        Callback? vResponse
    ) => EndGuildStep(GuildReply(vRESULT, bERROR), vReply =>
        {
            var vSkills = ReadGuildSkills(vReply.Rows("table0"), iHonor);
            RunWithValues(vResponse, [vSkills.LastOrDefault()?.a_iGuildNo == iGuildNo ? vSkills : null]);
        });

    public void OnAPI_SAVE_GUILD_NOTICE(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        EndGuildStep(GuildReply(vRESULT, bERROR), vReply =>
            RunWithValues(vResponse, [GuildRows<KQ_GuildNotice>(vReply, "table0")])
        );

    public void OnAPI_LOAD_GUILD_NOTICE(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        EndGuildStep(GuildReply(vRESULT, bERROR), vReply =>
            RunWithValues(
                vResponse,
                [vResponse?.Values.ElementAtOrDefault(0), GuildRows<KQ_GuildNotice>(vReply, "table0")]
            )
        );

    private static T[] GuildRows<T>(JsonNode vReply, string strTable)
        where T : IGuildRow, new() =>
        [
            .. vReply
                .Rows(strTable)
                .Select(vRow =>
                {
                    var vRecord = new T();
                    vRecord.FromJSON(vRow);
                    return vRecord;
                }),
        ];

    private static void TakeHeroesOfPlayers(JsonNode vReply, string strPlayerKEY, Callback? vResponse)
    {
        var vPlayers = vResponse?.Values.ElementAtOrDefault(0) as KQ_GuildUserDATA[] ?? [];
        foreach (var vRow in vReply.Rows("table0"))
        {
            if (Array.Find(vPlayers, vOne => vOne.a_lUserNo == KQ_JSONCtrl.GetLONG(vRow, strPlayerKEY)) is { } vPlayer)
            {
                vPlayer.a_lExp = KQ_JSONCtrl.GetLONG(vRow, "Exp");
                vPlayer.a_eClassType = (KQ_ClassType)KQ_JSONCtrl.GetBYTE(vRow, "Class ID");
            }
        }
    }

    private void RunWithValues(Callback? vResponse, object?[] vValues)
    {
        foreach (var (iPlace, vValue) in vValues.Index())
            vResponse?.SetValue(iPlace, vValue);
        ExecDelegate(vResponse);
    }

    /// <summary>Every result but 0 is a refusal; those that the handler does not name share one text.</summary>
    private StepReply GuildReply(JsonNode? vRESULT, bool bERROR) =>
        GetResultCode(vRESULT, 0) is not 0 and var iCode
            ? Reply(vRESULT, bERROR).OnError(iCode, "text_key_ui_guild_error_default")
            : Reply(vRESULT, bERROR);

    private StepReply MembershipReply(JsonNode? vRESULT, bool bERROR) =>
        GuildReply(vRESULT, bERROR)
            .OnError(-110, "text_key_ui_guild_error_110")
            .OnError(-1102, "text_key_ui_guild_error_1102")
            .OnError(-1103, "text_key_ui_guild_error_1103")
            .OnError(-1104, "text_key_ui_guild_error_1104");

    private void EndGuildStep(StepReply vStep, Action<JsonNode> onApply) =>
        vStep.Apply(vReply =>
        {
            m_eSTEP = STEP.Completed;
            onApply(vReply);
        });

    private static void TellOutdated(string strKEY)
    {
        ShowMessage(strKEY);
        KQ_GuildUI.Current?.OnListOutdated();
    }

    private void TellGuildWait()
    {
        var vLeft = TimeSpan.FromSeconds(
            KQ_GuildPersonalInfomation.m_iWaitAfterLeaving - m_vGuildPersonalInfo.a_iDeletedSecond
        );
        GuildUiHelper.ShowMessage("text_key_ui_guild_error_107", vLeft.Hours, vLeft.Minutes);
    }
}
