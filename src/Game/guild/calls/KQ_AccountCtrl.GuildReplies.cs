namespace Orvane.Game;

// Methods that handle the replies to the guild calls. Each ends the running update at once, because no guild call saves
// the account or changes a hero.
public partial class KQ_AccountCtrl
{
    public void OnGuildErrorMessage(string strMsgKEY)
    {
        ShowMessage(strMsgKEY);
        m_eSTEP = STEP.Completed;
    }

    /// <summary>
    /// Passes on the guilds for the search tab. Guilds that have invited the player come first. The callback does not
    /// run if there are no guilds or the player has left the guild screen.
    /// </summary>
    public void OnAPI_GUILD_RECOMMEND(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        ApplyGuildReply(GuildReply(vRESULT, bERROR), vReply =>
        {
            var vInviting = ReadGuildRows<KQ_GuildListDATA>(vReply, "table0");
            foreach (var vGuild in vInviting)
                vGuild.m_eGuildListItemType = KQ_GuildListItemType.Invite;

            KQ_GuildListDATA[] vGuilds =
            [
                .. vInviting,
                .. ReadGuildRows<KQ_GuildListDATA>(vReply, "table1"),
                .. ReadGuildRows<KQ_GuildListDATA>(vReply, "table2"),
            ];
            if (KQ_GuildUI.Current != null && vGuilds.Length > 0)
                RunWithValues(vResponse, [vGuilds]);
        });

    /// <summary>
    /// Passes on the guild with a certain name. If there is none, a message says so and the search tab shows
    /// recommended guilds again.
    /// </summary>
    /// <param name="strGuildName">The name as it was sent, which is escaped for a URL.</param>
    public void OnAPI_GUILD_SEARCH(
        JsonNode? vRESULT,
        bool bERROR,
        string? strERROR,
        string strGuildName,
        Callback? vResponse
    ) => ApplyGuildReply(GuildReply(vRESULT, bERROR), vReply =>
        {
            if (vReply["table0"] == null)
                return;

            var vFound = ReadGuildRows<KQ_GuildListDATA>(vReply, "table0").FirstOrDefault();
            if (vFound != null)
            {
                RunWithValues(vResponse, [vFound]);
                return;
            }

            GuildUiHelper.ShowMessage("text_key_ui_guild_search_error", Uri.UnescapeDataString(strGuildName));
            KQ_GuildUI.Current?.ShownSearchTab?.OnListRefresh();
        });

    public void OnAPI_GUILD_LOAD_INVITE(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        ApplyGuildReply(GuildReply(vRESULT, bERROR), vReply =>
            RunWithValues(vResponse, [ReadGuildRows<KQ_GuildListDATA>(vReply, "table0")])
        );

    /// <summary>
    /// Handles the reply to a join request, an invitation, or an answer to one of them. Passes on the status, which
    /// says whether the player is a member now.
    /// </summary>
    public void OnAPI_GUILD_SAVE_INVITE(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse)
    {
        var vStep = GuildReplyWithMemberErrors(vRESULT, bERROR)
            .OnError(GuildErrorCode.GuildIsFull, "text_key_ui_guild_error_103")
            .OnError(GuildErrorCode.RequirementsNotMet, "text_key_ui_guild_error_105")
            .OnError(GuildErrorCode.AlreadyApplied, "text_key_ui_guild_error_106")
            .OnError(GuildErrorCode.MustWaitToJoin, ShowTimeUntilNextGuild);

        ApplyGuildReply(vStep, vReply => RunWithStatus(vResponse, KQ_JSONCtrl.GetINT(vReply["table1"]?[0], "Status")));
    }

    /// <summary>Runs a callback whose last parameter, if it has any, is a status.</summary>
    private void RunWithStatus(Callback? vResponse, int iStatus)
    {
        if (vResponse is { Values.Count: > 0 })
            vResponse.SetValue(vResponse.Values.Count - 1, iStatus);

        ExecDelegate(vResponse);
    }

    /// <summary>Handles the reply to the creation of a guild, and then loads the new guild.</summary>
    public void OnAPI_GUILD_CREATE(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        var vStep = GuildReply(vRESULT, bERROR)
            // Both buttons of this message only close it.
            .OnError(GuildErrorCode.NotEnoughGold, () =>
                CurrentScreen?.AskToConfirm(Localization.Get("text_key_ui_gold_shortage"), onYes: null)
            )
            .OnError(GuildErrorCode.NameIsTaken, "text_key_ui_guild_error_102")
            .OnError(GuildErrorCode.InvalidName, "text_key_ui_guild_error_103-3")
            .OnError(GuildErrorCode.StageNotCleared, "text_key_ui_guild_error_104")
            .OnError(GuildErrorCode.MustWaitToCreate, OnCannotJoinGuild)
            .OnError(GuildErrorCode.AlreadyInGuild, OnCannotJoinGuild);

        ApplyGuildReply(vStep, vReply =>
        {
            OnAPI_RESOURCE_UPDATE(vReply["table1"]);
            ReloadGuildScreen();
        });
    }

    /// <summary>
    /// Passes on the members of a guild after their heroes have been loaded, too. Members of the player's own guild are
    /// also kept in <see cref="a_vGuildMembers"/>.
    /// </summary>
    public void OnAPI_GUILD_LOAD_MEMBER(
        JsonNode? vRESULT,
        bool bERROR,
        string? strERROR,
        int iGuildNo,
        Callback? vResponse
    ) => ApplyGuildReply(GuildReply(vRESULT, bERROR), vReply =>
        {
            var vMembers = ReadGuildRows<KQ_GuildMember>(vReply, "table0");
            var bIsOwnGuild = iGuildNo == m_vGuildPersonalInfo.a_iGuildNo;
            if (bIsOwnGuild && vMembers.Length > 0)
            {
                a_vGuildMembers.Clear();
                a_vGuildMembers.AddRange(vMembers);
            }

            if (vResponse == null)
                return;

            vResponse.SetValue(0, vMembers);
            if (vMembers.Length > 0)
                DoAPI_GUILD_LOAD_MEMBERINFO(iGuildNo, vResponse);
            else
                ExecDelegate(vResponse);
        });

    /// <summary>Adds the loaded heroes to the members in the callback's first value, and runs the callback.</summary>
    public void OnAPI_GUILD_LOAD_CHARINFO(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        ApplyGuildReply(GuildReply(vRESULT, bERROR), vReply =>
        {
            var vHeroes = ReadGuildRows<KQ_GuildCharInfo>(vReply, "table0");
            if (vHeroes.Length == 0)
                return;

            var vMembers = vResponse?.Values.ElementAtOrDefault(0) as IGuildHeroOwner[] ?? [];
            foreach (var vMember in vMembers)
                vMember.a_vCharInfo = Array.Find(vHeroes, vHero => vHero.a_lMemberID == vMember.AccountNo);

            ExecDelegate(vResponse);
        });

    /// <summary>
    /// Handles the reply to a change of the guild's members or skills. Updates the player's resources and the guild's
    /// skill points.
    /// </summary>
    public void OnAPI_GUILD_SAVE_MEMBER(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse)
    {
        var vStep = GuildReplyWithMemberErrors(vRESULT, bERROR)
            .OnError(GuildErrorCode.SkillNotAvailable, "text_key_ui_guild_error_103-2");
        ApplyGuildReply(vStep, vReply =>
        {
            OnAPI_RESOURCE_UPDATE(vReply["table1"]);
            if (vReply["table2"]?[0] is { } vRow)
                m_vGuild?.a_btSkillPoint = KQ_JSONCtrl.GetBYTE(vRow, "Skill Point");

            ExecDelegate(vResponse);
        });
    }

    /// <summary>
    /// Passes on a page of the ranking by honour, and the values of the player's own guild that are shown above it.
    /// </summary>
    public void OnAPI_GUILD_LOAD_RANK(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        ApplyGuildReply(GuildReply(vRESULT, bERROR), vReply =>
        {
            var vOwn = vReply["table1"]?[0];
            if (vOwn is not { Count: > 0 })
                return;

            RunWithValues(
                vResponse,
                [
                    ReadGuildRows<KQ_GuildRankingDATA>(vReply, "table0"),
                    KQ_JSONCtrl.GetINT(vOwn, "Guild Rank"),
                    KQ_JSONCtrl.GetINT(vOwn, "Guild Honor"),
                    KQ_JSONCtrl.GetINT(vOwn, "My Honor"),
                    KQ_JSONCtrl.GetINT(vOwn, "iSecond"),
                    KQ_JSONCtrl.GetINT(vOwn, "Member Count"),
                ]
            );
        });

    /// <summary>
    /// Goes on to load the heroes of the players who have asked to join. The callback does not run if there are none.
    /// </summary>
    public void OnAPI_GUILD_LOAD_ASK(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        ApplyGuildReply(GuildReply(vRESULT, bERROR), vReply =>
        {
            var vPlayers = ReadGuildRows<KQ_GuildUserDATA>(vReply, "table0");
            if (vResponse == null || vPlayers.Length == 0)
                return;

            vResponse.SetValue(0, vPlayers);
            Start(DoAPI_GUILD_LOAD_REQUESTUSERINFO(vResponse));
        });

    /// <summary>Goes on to load the heroes of the friends whom the player can invite.</summary>
    public void OnAPI_GUILD_LOAD_INVITE_FRIEND(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        ApplyGuildReply(GuildReply(vRESULT, bERROR), vReply =>
        {
            if (vResponse == null)
                return;

            vResponse.SetValue(0, ReadGuildRows<KQ_GuildUserDATA>(vReply, "table0"));
            Start(DoAPI_GUILD_LOAD_INVITE_FIRENDINFO(vResponse));
        });

    public void OnAPI_GUILD_LOAD_REQUESTUSERINFO(
        JsonNode? vRESULT,
        bool bERROR,
        string? strERROR,
        Callback? vResponse
    ) =>
        ApplyGuildReply(GuildReply(vRESULT, bERROR), vReply =>
            AddHeroesToPlayers(vReply, "Member ID", PlayersOf(vResponse))
        );

    public void OnAPI_GUILD_LOAD_INVITE_FRIENDINFO(
        JsonNode? vRESULT,
        bool bERROR,
        string? strERROR,
        Callback? vResponse
    ) =>
        ApplyGuildReply(GuildReply(vRESULT, bERROR), vReply =>
            AddHeroesToPlayers(vReply, "Friend No", PlayersOf(vResponse))
        );

    /// <summary>Passes on a player's hero with everything that their profile shows.</summary>
    public void OnAPI_GUILD_LOAD_USERINFO(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse)
    {
        const int iNoHero = -1;

        var vStep = GuildReply(vRESULT, bERROR).OnError(iNoHero, "text_key_friend_no_hero");
        ApplyGuildReply(vStep, vReply =>
        {
            var vHero = vReply["table0"]?[0];
            var lExperience = KQ_JSONCtrl.GetLONG(vHero, "EXP");
            var eClass = (KQ_ClassType)KQ_JSONCtrl.GetBYTE(vHero, "CLASS ID");
            var eGearSet = (KQ_GearSetType)KQ_JSONCtrl.GetBYTE(vHero, "Gear Set");
            var vGear = vReply.Rows("table1").Select(ReadFriendGear).ToArray();
            var vSkills = ReadFriendSkills(vReply);
            var vCostumes = ReadFriendCostumes(vReply);
            var vAncientSets = ReadFriendSets(vReply);

            // The callback is a method called OnUserDetailInfoResponse, which has these parameters.
            RunWithValues(vResponse, [lExperience, eClass, vGear, vSkills, vCostumes, vAncientSets, eGearSet]);
        });
    }

    /// <summary>Handles the reply to changed settings of the guild.</summary>
    public void OnAPI_GUILD_SAVE_INFORMATION(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        // The new settings are kept by the callback that was sent along (see KeepGuildSettings).
        var vStep = GuildReply(vRESULT, bERROR)
            .WithoutResultCode()
            .OnError(GuildErrorCode.MayNotChangeSettings, "text_key_ui_guild_error_001")
            .OnError(GuildErrorCode.TooManyChanges, "text_key_ui_guild_error_002");
        ApplyGuildReply(vStep, onApply: _ => { });
    }

    /// <summary>Passes on the skills of a guild, or null if it has none.</summary>
    public void OnAPI_GUILD_LOAD_SKILL(
        JsonNode? vRESULT,
        bool bERROR,
        string? strERROR,
        int iGuildNo,
        int iHonor,
        Callback? vResponse
    ) => ApplyGuildReply(GuildReply(vRESULT, bERROR), vReply =>
        {
            var vSkills = ReadGuildSkills(vReply.Rows("table0"), iHonor);
            var bIsOfGuild = vSkills.LastOrDefault()?.a_iGuildNo == iGuildNo;
            RunWithValues(vResponse, [bIsOfGuild ? vSkills : null]);
        });

    public void OnAPI_SAVE_GUILD_NOTICE(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        ApplyGuildReply(GuildReply(vRESULT, bERROR), vReply =>
            RunWithValues(vResponse, [ReadGuildRows<KQ_GuildNotice>(vReply, "table0")])
        );

    /// <summary>Sets the loaded page of the board as the callback's second value. The first value stays.</summary>
    public void OnAPI_LOAD_GUILD_NOTICE(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        ApplyGuildReply(GuildReply(vRESULT, bERROR).MustSucceed(), vReply =>
        {
            vResponse?.SetValue(1, ReadGuildRows<KQ_GuildNotice>(vReply, "table0"));
            ExecDelegate(vResponse);
        });

    /// <summary>Reads all rows of a table in a reply.</summary>
    private static T[] ReadGuildRows<T>(JsonNode vReply, string strTable)
        where T : IGuildRow, new()
    {
        var vRecords = new List<T>();
        foreach (var vRow in vReply.Rows(strTable))
        {
            var vRecord = new T();
            vRecord.FromJSON(vRow);
            vRecords.Add(vRecord);
        }

        return [.. vRecords];
    }

    /// <summary>Adds the class and experience of the loaded heroes to their players.</summary>
    /// <param name="strPlayerKEY">Column with the player's account number.</param>
    private static void AddHeroesToPlayers(JsonNode vReply, string strPlayerKEY, KQ_GuildUserDATA[] vPlayers)
    {
        foreach (var vRow in vReply.Rows("table0"))
        {
            var lAccountNo = KQ_JSONCtrl.GetLONG(vRow, strPlayerKEY);
            var vPlayer = Array.Find(vPlayers, vListed => vListed.a_lUserNo == lAccountNo);
            if (vPlayer == null)
                continue;

            vPlayer.a_lExp = KQ_JSONCtrl.GetLONG(vRow, "Exp");
            vPlayer.a_eClassType = (KQ_ClassType)KQ_JSONCtrl.GetBYTE(vRow, "Class ID");
        }
    }

    /// <summary>Returns the players whom an earlier reply has put into the callback's first value.</summary>
    private static KQ_GuildUserDATA[] PlayersOf(Callback? vResponse) =>
        vResponse?.Values.ElementAtOrDefault(0) as KQ_GuildUserDATA[] ?? [];

    /// <summary>Sets the first values of a callback and runs it.</summary>
    private void RunWithValues(Callback? vResponse, object?[] vValues)
    {
        for (var i = 0; i < vValues.Length; i++)
            vResponse?.SetValue(i, vValues[i]);

        ExecDelegate(vResponse);
    }

    /// <summary>
    /// Prepares the reply to a guild call. An error code that the handler does not name shows a general message.
    /// </summary>
    private StepReply GuildReply(JsonNode? vRESULT, bool bERROR)
    {
        var iCode = GetResultCode(vRESULT, iDefault: 0);
        var vStep = Reply(vRESULT, bERROR);
        return iCode == 0 ? vStep : vStep.OnError(iCode, "text_key_ui_guild_error_default");
    }

    /// <summary>Prepares the reply to a call that changes who is in a guild, or their positions.</summary>
    private StepReply GuildReplyWithMemberErrors(JsonNode? vRESULT, bool bERROR) =>
        GuildReply(vRESULT, bERROR)
            .OnError(GuildErrorCode.NotAllowed, "text_key_ui_guild_error_110")
            .OnError(GuildErrorCode.NoSuchGuild, "text_key_ui_guild_error_1102")
            .OnError(GuildErrorCode.AlreadyInGuild, "text_key_ui_guild_error_1103")
            .OnError(GuildErrorCode.NoLongerExists, "text_key_ui_guild_error_1104");

    /// <summary>Ends the running update and then applies the reply, or shows its error.</summary>
    private void ApplyGuildReply(StepReply vStep, Action<JsonNode> onApply) =>
        vStep.Apply(vReply =>
        {
            m_eSTEP = STEP.Completed;
            onApply(vReply);
        });

    /// <summary>
    /// Tells the player why they cannot create a guild now: they have just left one, or are already in one. The client
    /// may not know that yet, so the guild is loaded again.
    /// </summary>
    private void OnCannotJoinGuild()
    {
        if (m_vGuildPersonalInfo.a_iDeletedSecond != 0)
            ShowTimeUntilNextGuild();
        else
            OnGuildErrorMessage("text_key_ui_guild_error_1103");

        ReloadGuildScreen();
    }

    /// <summary>Loads the player's guild, and then shows its first tab on the guild screen.</summary>
    private void ReloadGuildScreen()
    {
        var onLoaded = CreateEventDelegate(
            KQ_GuildUI.Current,
            nameof(KQ_GuildUI.InitView),
            KQ_GuildInnerFrameKind.Management
        );
        Start(DoAPI_GUILD_LOAD(onLoaded));
    }

    /// <summary>Tells the player how long they must wait until they can join another guild.</summary>
    private void ShowTimeUntilNextGuild()
    {
        var iSecondsLeft = KQ_GuildPersonalInfomation.m_iWaitAfterLeaving - m_vGuildPersonalInfo.a_iDeletedSecond;
        var vTimeLeft = TimeSpan.FromSeconds(iSecondsLeft);
        GuildUiHelper.ShowMessage("text_key_ui_guild_error_107", vTimeLeft.Hours, vTimeLeft.Minutes);
    }
}
