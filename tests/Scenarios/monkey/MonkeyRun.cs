using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Runs one seed: a world with one or two veterans, and a monkey for each of them. The same seed repeats the same
/// steps.
/// </summary>
public sealed class MonkeyRun(int seed, int steps = MonkeyRun.UsualSteps)
{
    public const int UsualSteps = 500;

    /// <summary>
    /// Number of steps after which the monkey must return to town, has its account checked, and takes another door.
    /// </summary>
    private const int StepsOfATrip = 100;

    private static readonly ServiceSetup World = new() { Residents = true, Timetable = true };
    private static readonly int[] Levels = [4, 9, 22, 35, 50, 50, 65, 65, 82, 82, 90, 100];

    private readonly List<Monkey> monkeys = [];

    /// <summary>True if the hero has won only their first fight. Tutorials are switched off.</summary>
    public bool IsNewcomer { get; init; } = seed % 7 == 3;

    /// <summary>True if faults of the service are six times as frequent.</summary>
    public bool MeetsManyFaults { get; } = seed % 2 == 1;

    /// <summary>Seconds for which a new window ignores keys.</summary>
    public float ReactionSeconds { get; } = seed % 4 < 2 ? 0.35f : 0;

    /// <summary>
    /// The random numbers of the whole run. To repeat a run, everything has to draw them in the same order.
    /// </summary>
    public Random Dice { get; } = new(seed);

    public Scenario Scenario { get; private set; } = null!;

    public Reach Reach { get; } = new();

    /// <summary>What has happened so far, one line for each step.</summary>
    public List<string> Trail { get; } = [];

    public T OneOf<T>(params IReadOnlyList<T> choices) => choices[Dice.Next(choices.Count)];

    public bool IsMonkey(long account) => monkeys.Exists(monkey => monkey.Serial == account);

    public Monkey? CompanionOf(Monkey monkey) => monkeys.Find(other => other != monkey);

    /// <summary>Returns true with this probability.</summary>
    public bool Sometimes(double probability) => Dice.NextDouble() < probability;

    /// <summary>Plays the run. Returns a description of the failure, or null.</summary>
    public string? Play() => Try(PlayTrips);

    /// <summary>
    /// Goes into each part of the game and back to town. Returns a description of the failure, or null.
    /// </summary>
    public string? VisitEveryPartOfTheGame() =>
        Try(() =>
        {
            BeginPlay();
            CheckAtHome();
            foreach (var door in Monkey.Doors.DistinctBy(door => (door.Button, door.Minute)))
            {
                monkeys[0].TakeDoor(door);
                monkeys[0].GoHome();
            }

            CheckAtHome();
        });

    /// <summary>Creates the world and plays in it. Returns a description of the failure, or null.</summary>
    private string? Try(Action play)
    {
        try
        {
            using var scenario = Scenario = new Scenario(setup: World with { Seed = seed });
            scenario.AutomaticPopups = IsNewcomer
                ? AutomaticPopups.Everything & ~AutomaticPopups.Tutorials
                : AutomaticPopups.Everything;
            scenario.Service.RoomServer.MessageReceived += message => Reach.Note(Reach.Messages, $"{message}");
            scenario.Lockstep.Fate = (player, call) =>
                monkeys.Find(monkey => monkey.Player == player)?.FateOf(call) ?? Mishap.None;
            play();
            return null;
        }
        catch (Exception failure)
        {
            return failure is TestFailure ? failure.Message : $"{failure}";
        }
    }

    /// <summary>Starts the game of one or two players, at any time of day.</summary>
    private void BeginPlay()
    {
        Scenario.Service.AdvanceClock(TimeSpan.FromMinutes(Dice.Next(24 * 60)));
        bool hasCompanion = seed % 5 == 0;
        string[] nicknames = hasCompanion ? ["Aldric", "Brenna"] : ["Aldric"];
        foreach (string nickname in nicknames)
        {
            monkeys.Add(new Monkey(this, nickname));
            string device = monkeys[^1].Player.Device.Id;
            Scenario.InService(service =>
            {
                if (IsNewcomer)
                    MakeNewcomer(service, nickname, device);
                else
                    MakeVeteran(service, nickname, device);
            });
        }
    }

    /// <summary>
    /// Plays at random. Ends early if a player has left the account for a new one or for another server.
    /// </summary>
    private void PlayTrips()
    {
        BeginPlay();
        for (int step = 0; step < steps; step++)
        {
            if (step % StepsOfATrip == 0)
            {
                CheckAtHome();
                if (HasLeftAccount)
                    break;
                if (Sometimes(0.1))
                    OneOf(monkeys).FillBag();
                TakeDoors(step / StepsOfATrip);
            }

            monkeys[step % monkeys.Count].TakeStep();
            if (HasLeftAccount)
                break;

            if (Scenario.Service.Errors.Count > 0)
                throw new TestFailure($"The service logged an error: {Scenario.Service.Errors.First()}");
        }

        if (HasLeftAccount)
            Trail.Add("The veteran is left for a new player or another server, which ends the run");
        else
            CheckAtHome();
    }

    private bool HasLeftAccount => monkeys.Exists(monkey => monkey.IsSomebodyElse);

    // Consecutive seeds take different doors, so that a few runs cover all of them.
    private void TakeDoors(int trip)
    {
        bool goTogether = monkeys.Count > 1 && trip % 2 == 1;
        var door = goTogether
            ? Monkey.DoorsForTwo[(seed / 5 + trip / 2) % Monkey.DoorsForTwo.Count]
            : Monkey.Doors[(seed * (steps / StepsOfATrip) + trip) % Monkey.Doors.Count];
        foreach (var monkey in monkeys)
        {
            bool takesThisDoor = goTogether || monkey == monkeys[0] || Sometimes(0.5);
            monkey.TakeDoor(takesThisDoor ? door : OneOf(Monkey.Doors));
        }
    }

    /// <summary>
    /// Fails unless all players find back to town, and have the same accounts in the game and in the service.
    /// </summary>
    private void CheckAtHome()
    {
        foreach (var monkey in monkeys)
        {
            monkey.GoHome();
            if (monkey.IsSomebodyElse)
                return;
            monkey.CheckSessions();
            monkey.CheckAccount();
        }

        Scenario.InService(service =>
        {
            foreach (var monkey in monkeys)
                Orvane.Service.Tests.Books.AssertBalanced(service.Db, monkey.Serial);
        });
    }

    /// <summary>
    /// Fills the ancient sets, so that the player only has to liberate the applied set to get a passive.
    /// </summary>
    private static void FillAncientSets(KQ_CharacterDB record, KQ_AncientForce applied)
    {
        var category = KQ_ItemGroupData.GetItemGroupData(applied.a_iSetGroupID)!.a_eCategoryID;
        foreach (int set in AncientSets.GetSetIDs(record, category).Where(set => set != applied.a_iSetGroupID))
            AncientForce.Liberate(record, set);
        applied.a_eRegPart = AncientSets.AllParts;
        for (int material = 0; material < applied.a_lResources.Length; material++)
            applied.a_lResources[material] += (int)applied.GetMissingAmount(material);
    }

    private void MakeNewcomer(LocalService service, string nickname, string device)
    {
        var hero = Veterans.CreatePlayer(service, nickname, 1, device, (byte)Dice.Next(KQ_AccountCtrl.m_btSlotCount));
        var intro = hero.Record.GetStageDB(KQ_TutorialMGR.IntroStageID)!;
        intro.a_iSucceeded[(int)KQ_StageResult.NotBad] = 1;
        intro.a_timeLastClear = service.Now;
        hero.Save();
        monkeys[^1].Serial = hero.Account;
        Trail.Add($"{nickname} begins from nothing");
    }

    /// <summary>
    /// Gives the last monkey an account with two heroes, friends, and perhaps a guild. Most of them are rich.
    /// </summary>
    private void MakeVeteran(LocalService service, string nickname, string device)
    {
        int level = OneOf(Levels);
        byte slot = (byte)Dice.Next(KQ_AccountCtrl.m_btSlotCount);
        byte otherSlot = (byte)((slot + 1) % KQ_AccountCtrl.m_btSlotCount);
        long serial = Veterans.CreatePlayer(service, nickname, OneOf(Levels), device, otherSlot).Account;
        monkeys[^1].Serial = serial;
        Veterans.CreateHero(service, serial, level, slot);

        bool isRich = Sometimes(0.8);
        if (isRich)
            MakeRich(service, serial, level);
        else
            MakePoor(service, serial);

        // A second player always joins the guild of the first. Other players get none, found "Monkeys" or join an
        // existing guild.
        string? guild =
            monkeys.Count > 1
                ? Guild.FindByMember(service, monkeys[0].Serial)?.Name
                : OneOf(null, null, null, "Monkeys", "Monkeys", "Iron Crown", "Ember Pact");
        var residents = Residents.GetHeroes(service, 1);
        if (guild != null)
            JoinGuild(service, serial, guild, residents);

        var otherPlayers = monkeys.SkipLast(1).Select(monkey => monkey.Serial);
        var someResidents = residents.Where(_ => Sometimes(0.1)).Select(resident => resident.Account);
        foreach (long friend in someResidents.Concat(otherPlayers))
            Friends.AddFriendship(service, serial, friend);

        ServiceCommands.Execute(service, $"mail {nickname}");
        ServiceCommands.Execute(service, $"arena {nickname} {Dice.Next(2000)}");
        ServiceCommands.Execute(service, $"melee {nickname} {Dice.Next(8000)}");
        Trail.Add(
            $"{nickname} is of level {level} in slot {slot}, {(isRich ? "rich" : "poor")}, in the guild \"{guild}\""
        );
    }

    /// <summary>Gives a player costumes, perhaps an ancient passive, and some of every resource.</summary>
    private void MakeRich(LocalService service, long serial, int level)
    {
        Veterans.Raise(service, Account.FindById(service.Db, serial)!, level);
        var hero = Hero.FindCurrent(service, serial)!;
        for (int count = Dice.Next(8); count > 0; count--)
        {
            var costume = Costumes.Grant(hero, OneOf(Costumes.KindsFor(hero)));
            costume.a_iUpgrade = OneOf(1, KQ_CostumeItem.MaxLevel - 1, KQ_CostumeItem.MaxLevel);
        }

        if (hero.Record.a_vAncientForce is { } force && Sometimes(0.5))
            FillAncientSets(hero.Record, force);
        hero.Save();
        PlunderFighters.AddPlunderPoints(service.Db, serial, Dice.Next(2000));

        var ledger = new Ledger(service, serial, "monkey");
        var types = Enum.GetValues<KQ_ResourceType>().Where(type => KQ_ResourceData.GetData(type) != null).Distinct();
        foreach (var type in types)
        {
            int randomAmount = OneOf(Dice.Next(30), 2000);
            int amount = type switch
            {
                KQ_ResourceType.gold => 3_000_000,
                KQ_ResourceType.odin => 9000,
                _ => randomAmount,
            };
            ledger.Grant(type, amount);
        }
    }

    /// <summary>Takes nearly all gold, odin and adventure points from a player.</summary>
    private static void MakePoor(LocalService service, long serial)
    {
        var ledger = new Ledger(service, serial, "monkey");
        foreach (var type in (KQ_ResourceType[])[KQ_ResourceType.gold, KQ_ResourceType.odin, KQ_ResourceType.adv_point])
        {
            ledger.Charge(type, ledger.AmountOf(type) * 49 / 50);
        }
    }

    /// <summary>
    /// Adds a player to a guild. If the guild is new, the player becomes its master, and others join too.
    /// </summary>
    private void JoinGuild(LocalService service, long serial, string name, IReadOnlyList<Hero> residents)
    {
        var guild = Guilds.JoinOrCreate(service, serial, name);
        bool isNew = guild.Size == 1;
        if (!isNew)
            return;

        foreach (var resident in residents.TakeLast(3))
            Guilds.JoinOrCreate(service, resident.Account, name);
        guild.AddHonour(serial, Dice.Next(1, 600));
    }
}
