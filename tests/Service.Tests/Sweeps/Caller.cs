using System.Reflection;
using Orvane.Game;
using Orvane.Peer;

namespace Orvane.Service.Tests;

/// <summary>
/// Marks <c>static object Sample(Caller caller)</c>, anywhere in this project, as the way to a sound request of a call.
/// It prepares what the call needs and returns the values that <see cref="Caller"/> would not guess: <c>new { iSkillID
/// = 7 }</c>.
/// </summary>
[AttributeUsage(AttributeTargets.Method, AllowMultiple = true)]
public sealed class SampleAttribute(KQ_API call) : Attribute
{
    /// <summary>For a call that a feature has added.</summary>
    public SampleAttribute(string name)
        : this(CallTable.Find(name)!.Value) { }

    public KQ_API Call => call;

    /// <summary>For a call that the game takes for a changing one, and that the service always refuses.</summary>
    public bool ChangesNothing { get; set; }

    /// <summary>
    /// The call has its hours, so it is swept in a world of its own, whose clock the sample may move.
    /// </summary>
    public bool MovesClock { get; set; }

    /// <summary>
    /// The parameters that may name what is somebody else's, as a gift's receiver does, or that the service ignores.
    /// </summary>
    public string[] MayBeForeign { get; set; } = [];
}

/// <summary>A signed-in player with a veteran and three spare weapons, who can make a request of any call.</summary>
public sealed class Caller
{
    public const int Level = 30;

    private static readonly Dictionary<KQ_API, (MethodInfo Method, SampleAttribute Mark)> Samples = (
        from type in typeof(Caller).Assembly.GetTypes()
        from method in type.GetMethods(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic)
        from mark in method.GetCustomAttributes<SampleAttribute>()
        select (method, mark)
    ).ToDictionary(found => found.mark.Call);

    private long updates;

    internal Caller(LocalService service, string name)
    {
        (Service, Player) = (service, new BarePlayer(service.Address, name).LogIn());

        // Two callers are twins in all but their names and serials.
        service.RunInTransaction(() => Engine.LocalRandom.Seed(1));
        service.RunInTransaction(() => KQ_Util.RandomSeed(1));
        HeroSerial = service.RunInTransaction(() => Veterans.CreateHero(service, Account, Level).Serial);
        Arrange(
            (hero, ledger) =>
            {
                var weapon = hero.Record.GetGearItem(KQ_EquipPart.weapon)!.a_vItemData!;
                var spares = Enumerable
                    .Range(0, 3)
                    .Select(_ => Items.CreateItem(weapon, KQ_ItemGradeType.normal))
                    .ToList();
                spares.ForEach(spare => ledger.GrantItem(hero, spare));
                Spares.AddRange(spares.Select(spare => spare.a_lGUID));
            }
        );
    }

    public LocalService Service { get; }

    public BarePlayer Player { get; }

    public long Account => Player.Account;

    public long HeroSerial { get; }

    public List<long> Spares { get; } = [];

    /// <summary>The value of "DATA": one row for each object, as in <c>new { v3 = caller.Account }</c>.</summary>
    public static string Rows(params IEnumerable<object> rows) =>
        JsonNode
            .Array(
                rows.Select(values =>
                {
                    var row = JsonNode.Object();
                    foreach (var (key, value) in MembersOf(values))
                        KQ_JSONCtrl.SetString(row, key, value);
                    return row;
                })
            )
            .ToString();

    /// <summary>Changes the hero or the account on the service thread, and saves the hero.</summary>
    public T Arrange<T>(Func<Hero, Ledger, T> change) =>
        Service.RunInTransaction(() =>
        {
            var hero = Hero.FindById(Service, HeroSerial)!;
            var result = change(hero, new Ledger(Service, Account, "sample"));
            hero.Save();
            return result;
        });

    public void Arrange(Action<Hero, Ledger> change) =>
        Arrange(
            (hero, ledger) =>
            {
                change(hero, ledger);
                return true;
            }
        );

    /// <summary>Makes a call that another one builds on, in an update of its own.</summary>
    public JsonNode Send(KQ_API call, object? values = null)
    {
        BeginUpdate();
        return SendAsIs(call, Complete(call, values));
    }

    /// <summary>The same for a call that a feature has added.</summary>
    public JsonNode Send(string name, object? values = null) => Send(CallTable.Find(name)!.Value, values);

    internal static SampleAttribute MarkOf(KQ_API call) =>
        Samples.GetValueOrDefault(call).Mark ?? new SampleAttribute(call);

    internal string[] SampleOf(KQ_API call) =>
        Complete(
            call,
            Samples.GetValueOrDefault(call).Method?.Invoke(null, BindingFlags.DoNotWrapExceptions, null, [this], null)
        );

    internal void BeginUpdate(bool again = false) =>
        Player.Call(KQ_API.kq_begin_update, 1, Player.Name, Account, again ? updates : ++updates, 0);

    internal JsonNode SendAsIs(KQ_API call, string[] values) =>
        Player.Call(call, [.. values.Select(Uri.EscapeDataString)]);

    private static Dictionary<string, string> MembersOf(object? values) =>
        values as Dictionary<string, string>
        ?? values
            ?.GetType()
            .GetProperties()
            .ToDictionary(member => member.Name, member => Spell(member.GetValue(values)))
        ?? [];

    private static string Spell(object? value) => value is Enum choice ? choice.ToString("D") : FieldText.Format(value);

    private string[] Complete(KQ_API call, object? values)
    {
        var given = MembersOf(values);
        Assert.Empty(given.Keys.Except(CallTable.ParametersOf(call)));
        return [.. CallTable.ParametersOf(call).Select(name => given.GetValueOrDefault(name) ?? Spell(Guess(name)))];
    }

    private object Guess(string parameter) =>
        parameter switch
        {
            "TOKEN" => "01",
            "lAccNo" or "lAccountNo" or "lSendAccNo" => Account,
            "lCharNo" => HeroSerial,
            "lBaseSerialNo" or "lSerialNo" or "lEquipSerialNo" or "lItemNo" or "strItemIDs" => Spares[0],
            "lMatSerialNo" or "lMatSerialNo1" or "strMatIDs" => Spares[1],
            "btMatCnt" => 1,
            "DATA" => Rows(new { v3 = Account }),
            ['s', 't', 'r', ..] => Player.Name,
            _ => 0,
        };
}
