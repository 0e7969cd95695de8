using System.Collections.Concurrent;
using System.Reflection;
using STEP = Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Scenarios;

public partial class Player
{
    private const string ArenaStanding = "arena";
    private const string Mission = "mission";

    private const string MissionAdvice = """

        Game and service both count the progress of missions. If the service calls Missions.AddProgress, the game must
        call KQ_MissionMGR.a_inst.AddMissionValue with the same condition, and then ProgressMission, after a good reply.
        """;

    /// <summary>The parsed tables by path. All tests share them, so that each is read only once.</summary>
    private static readonly ConcurrentDictionary<string, JsonNode> Tables = [];

    /// <summary>
    /// True if the service may have recharged a resource that the game recharges only in a moment. The game's clock is
    /// up to a second late, because the service sends whole seconds, and later still after a slow reply.
    /// </summary>
    public bool IsAboutToRecharge => InGame(() => Enum.GetValues<KQ_ResourceType>().Any(IsAboutToRechargeOne));

    /// <summary>
    /// Fails unless the account data in this game matches what a new start would load: resources, heroes, items,
    /// costumes, skills, stages, missions, mail, guild, arena and the calculated stats. A second client loads the data,
    /// so this player's game does not change.
    /// </summary>
    public void AssertSameDataAsService()
    {
        WaitFor(() => !Account.m_bAPIProcess && !IsAboutToRecharge);

        // Stages calculate stats differently, so stats are only compared outside of stages.
        bool withStats = InGame(() => KQ_UIBase.a_vCurrentUI is not KQ_PlayUI);
        var ownLines = InGame(() => DescribeAccount(Account, withStats).ToList());
        var ownPartialData = InGame(() => DescribePartialData().ToList());
        var subjects = ownPartialData.Select(line => line.Subject).ToHashSet();
        ownLines.AddRange(ownPartialData.Select(line => $"{line}"));

        var (freshLines, freshPartialData) = LoadFreshAccount(subjects, withStats);
        freshLines.AddRange(freshPartialData.Where(line => subjects.Contains(line.Subject)).Select(line => $"{line}"));

        string[] differences =
        [
            .. ownLines.Except(freshLines).Select(line => $"here:  {line}"),
            .. freshLines.Except(ownLines).Select(line => $"fresh: {line}"),
        ];
        Client.MakeCurrent();
        if (differences.Length > 0 || !Account.a_bDBSync)
        {
            bool areMissionsDifferent = ownPartialData
                .Except(freshPartialData)
                .Any(line => line.Subject.StartsWith(Mission));
            Fail(
                "The account is not what a fresh load gives (in sync: "
                    + $"{Account.a_bDBSync}):\n{string.Join('\n', differences)}"
                    + (areMissionsDifferent ? MissionAdvice : "")
            );
        }
    }

    private bool IsAboutToRechargeOne(KQ_ResourceType type)
    {
        if (KQ_ResourceData.GetData(type) is not { a_iChargeTime: > 0 } rule)
            return false;
        var timePassed = Account.GetServerDateNow() - Account.GetResourceChargeTime(type);
        double secondsLeft = 60 * rule.a_iChargeTime - timePassed.TotalSeconds;
        return Account.GetResources(type) < rule.a_iCountMAX && secondsLeft is > 0 and < 4;
    }

    /// <summary>
    /// Describes data that the game may know only in part: mail arrives and expires at any time, and mission progress
    /// waits for the next update. Only subjects that the game knows are compared.
    /// </summary>
    private static IEnumerable<(string Subject, string State)> DescribePartialData()
    {
        var soon = KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.GetServerDateNow().AddSeconds(10);
        foreach (var mail in KQ_MailMGR.a_inst.a_vMail.Where(mail => mail.a_dtExpireTime > soon))
        {
            yield return (
                $"mail {mail.a_lGUID}",
                $"{mail.a_eMailType} {mail.a_eResourceType} {mail.a_iShopID} {mail.a_iCount}"
            );
        }
        foreach (var mission in KQ_MissionMGR.a_inst.Missions.Where(mission => !mission.a_bUpdate))
        {
            var condition = mission.a_vProgressCondition?.a_vConditionData.a_eConditionType;
            yield return ($"{Mission} {mission.a_lGUID}", $"counts {condition}: {mission.ToAPI()}");
        }

        // The arena standing is loaded with the arena menu, and stays up to date until the result of a match has been
        // shown.
        var hero = KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.GetCharacterDB();
        bool isInArena =
            KQ_ArenaPrepareSubCtrl.Current.OrNull()?.Owner.Active == true
            || KQ_UIBase.a_eStageTYPE == KQ_StageType.arena;
        if (isInArena && hero is { a_eArenaleague: not KQ_ArenaLeagueType.None })
            yield return (ArenaStanding, $"{hero.a_eArenaleague} {hero.a_iArenaPoint}");
    }

    /// <summary>
    /// Returns how many plunder keys the player has now. Only the service recharges them. The game's count does not
    /// change until the next reply, so the periods since then are added here.
    /// </summary>
    private static long CountPlunderKeys(KQ_AccountCtrl account)
    {
        const KQ_ResourceType Type = KQ_ResourceType.Plunder_key;
        var rule = KQ_ResourceData.GetData(Type)!;
        long lastCount = account.GetResources(Type);
        var timeSinceRecharge = account.GetServerDateNow() - account.GetResourceChargeTime(Type);
        long periods = (long)Math.Max(0, timeSinceRecharge.TotalMinutes) / rule.a_iChargeTime;

        // Recharging stops at a limit, but the player can have more from other sources.
        long rechargedCount = Math.Min(rule.a_iCountMAX, lastCount + periods);
        return Math.Max(lastCount, rechargedCount);
    }

    /// <summary>Describes everything that the game always knows about the account, one fact per line.</summary>
    private static IEnumerable<string> DescribeAccount(KQ_AccountCtrl account, bool withStats)
    {
        foreach (var type in Enum.GetValues<KQ_ResourceType>())
        {
            long amount = type == KQ_ResourceType.Plunder_key ? CountPlunderKeys(account) : account.GetResources(type);
            yield return $"{type} {amount}";
        }

        yield return $"in guild {account.a_vGuildPersonalInfo.a_iGuildNo}";
        if (account.a_vGuild is { } guild)
        {
            yield return $"{account.a_vGuildPersonalInfo.a_ePosition} of {guild.a_strGuildName}";

            // Only the guild owner's copy of the settings is always up to date. Other members load them with the guild
            // screen.
            if (account.a_vGuildPersonalInfo.a_ePosition == KQ_GuildMemberPositionType.owner)
            {
                yield return $"{(guild.a_iSymbolID, guild.a_iGuildRecruitRegion)}";
                yield return $"{(guild.a_eGuildRecruitType, guild.a_btGuildRecruitLevel)}";
            }
        }

        foreach (var hero in account.Heroes.Where(hero => hero.a_lSerialNO != 0))
        {
            string who = $"hero {hero.a_lSerialNO}";

            // The chapter is left out, because it is only the last open page of the world map.
            yield return $"{who} {(hero.a_iID, hero.a_lEXP, hero.a_eGearSetID)}";
            yield return $"{who} {(hero.a_eAncientPassive, hero.a_iInvenCountMAX)}";
            foreach (var item in hero.a_vITEMs)
            {
                var gearSets = KQ_CharacterDB
                    .GearSets.ToArray()
                    .Where(set => item is KQ_GearItem gear && hero.IsEquipped(gear, set));
                yield return $"{who} item {item.ToAPI()} worn in [{string.Join(' ', gearSets)}]";
            }

            foreach (var costume in hero.a_vCOSTUMEITEMs)
            {
                var gearSets = KQ_CharacterDB.GearSets.ToArray().Where(set => hero.IsCostumeEquipped(costume, set));
                yield return $"{who} costume "
                    + $"{(costume.m_lGUID, costume.m_eGrade, costume.m_iUpgrade, costume.m_eElementType)} "
                    + $"locked {costume.m_bLock} with [{string.Join(' ', costume.m_vUseSTATs)}] worn in "
                    + $"[{string.Join(' ', gearSets)}] "
                    + $"on [{string.Join(' ', costume.m_ePartID)}] element in "
                    + $"[{string.Join(' ', costume.m_bEquipElement)}]";
            }

            foreach (var (set, selected) in hero.a_dicSelectCOSTUMEs.Index())
            {
                yield return $"{who} set {set} [{string.Join(' ', selected.Keys.Order())}] "
                    + $"{hero.a_vEquipElementCOSTUMEs[set]?.a_lGUID}";
            }
            yield return $"{who} costume stats "
                + $"{string.Join(' ', Enum.GetValues<KQ_StatType>().Select(stat => hero.GetCostumeSTAT(stat)))}";

            var served = hero.a_vMercenaryData;
            yield return $"{who} points {served.a_iMercenaryPoint} {served.a_iCommandPoint} training "
                + $"{served.a_iMiniGameScore}";

            foreach (var force in hero.a_dicAncientForce.Values)
            {
                yield return $"{who} ancient "
                    + $"{(force.a_iSetGroupID, force.a_eRegPart, force.a_bApplying, force.a_bLiberate)} "
                    + $"fed [{string.Join(' ', force.a_lResources)}]";
            }

            foreach (var skill in hero.a_dicSKILLs.Values)
                yield return $"{who} skill {skill.ToAPI()} equipped {hero.IsEquippedSkills(skill)}";

            // Looking at a stage creates an empty record, which is ignored here.
            foreach (var stage in hero.a_dicSTAGEs.Values.Where(stage => stage.GetBestRank() != KQ_StageResult.None))
                yield return $"{who} stage {stage.ToAPI()}";

            foreach (string line in withStats ? DescribeStats(hero) : [])
                yield return $"{who} {line}";
        }
    }

    /// <summary>Describes the stats that are calculated from the hero's records and the game tables.</summary>
    private static IEnumerable<string> DescribeStats(KQ_CharacterDB hero)
    {
        var elements = Enumerable.Range(0, 5).Select(element => (KQ_ElementType)element);
        yield return $"level {hero.a_iLevel} rated {hero.a_vAverageRating?.a_iID} stats {StatsOf(hero)}";
        var elementStats = elements.Select(element => (hero.GetElementAP(element), hero.GetElementDP(element)));
        yield return $"elements {string.Join(' ', elementStats)}";
        yield return $"ancient skill {hero.GetSKILL(KQ_SkillSLOT.ancient_Active)?.a_iID}";
        foreach (var skill in hero.a_dicSKILLs.Values)
            yield return $"skill {skill.a_iID} stats {StatsOf(skill)}";
        foreach (var item in hero.a_vITEMs)
            yield return $"item {item.a_lGUID} stats {StatsOf(item)} skill {item.a_vItemSkill?.a_iID}";
    }

    private static string StatsOf(KQ_FormulaDB of) =>
        string.Join(' ', Enum.GetValues<KQ_StatType>().Where(KQ_FormulaDB.IsStat).Select(stat => of.GetSTAT(stat)));

    /// <summary>Loads the account with a second client, and describes it.</summary>
    /// <param name="subjects">Names of the partial data that the game has.</param>
    private (List<string> Lines, List<(string Subject, string State)> PartialData) LoadFreshAccount(
        HashSet<string> subjects,
        bool withStats
    )
    {
        var (serial, shard, address, now) = InGame(() =>
            (Account.a_lSerialNO, Account.a_strGameDB, KQ_APICtrl.GetURL(), Account.GetServerDateNow())
        );
        string shipped = Device.ShippedFolder;
        using var freshClient = new TestClient();
        freshClient.UseDevice(DataFolder, shipped);
        freshClient.AddLayouts(("scenes/bare", "<scene><KQ_UIBase /></scene>"));
        KQ_APICtrl.SetURL(address);
        KQ_GlobalChartMGR.a_inst.LoadNow(file =>
            Tables.GetOrAdd(
                Path.Combine(shipped + KQ_ChartMGR.m_strCHART_PATH, file.m_strFileName + KQ_ChartMGR.m_strChartExt),
                path => KQ_JSONCtrl.LoadFromFile(path)
            )
        );
        Scenes.Load("bare");

        // Copy the player's login result to the second client, because a second login would change the account.
        var account = KQ_GlobalChartMGR.a_inst.a_vAccountCtrl;
        account.a_lSerialNO = serial;
        account.SetServerDateNow(now);
        typeof(KQ_AccountCtrl)
            .GetField("m_strGameDB", BindingFlags.Instance | BindingFlags.NonPublic)!
            .SetValue(account, shard);

        // Loading the guild counts towards a mission. This client must neither show nor send that progress.
        List<(string, string)> partialData = [];
        KQ_APICtrl.a_onReply = (call, reply) =>
        {
            if (call == KQ_API.kq_guild_load)
            {
                partialData.AddRange(DescribePartialData());
                account.LoadMISSIONs(JsonNode.Array());
            }
            else if (call == KQ_API.kq_1vs1arena_info && reply["table0"]?[0] is var row)
            {
                partialData.Add(
                    (
                        ArenaStanding,
                        $"{(KQ_ArenaLeagueType)KQ_JSONCtrl.GetINT(row, "League")} {KQ_JSONCtrl.GetINT(row, "Point")}"
                    )
                );
            }
        };
        freshClient.Run(account.LoadFromAPI(STEP.API_LOAD_ACCOUNT, vWaitUI: null));
        freshClient.Run(account.LoadFromAPI(STEP.API_LOAD_COSTUME, vWaitUI: null));
        freshClient.Run(account.LoadFromAPI(STEP.API_LOAD_MAIL, vWaitUI: null));
        if (subjects.Contains(ArenaStanding))
        {
            freshClient.Run(
                account.LoadFromAPI(STEP.API_1VS1ARENA_INFO, null, shard, serial, account.GetCharacterDB()!.a_lSerialNO)
            );
        }
        account.UpdateSTATs();
        return ([.. DescribeAccount(account, withStats)], [.. partialData, .. DescribePartialData()]);
    }
}
