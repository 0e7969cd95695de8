using System.Reflection;
using Orvane.Game;
using Orvane.Peer;

namespace Orvane.Service.Tests;

/// <summary>
/// Marks a static method <c>object Sample(Caller caller)</c>, anywhere in this project, that prepares a valid request
/// for a call. The method returns the parameter values that <see cref="Caller"/> cannot guess, such as <c>new {
/// iSkillID = 7 }</c>.
/// </summary>
[AttributeUsage(AttributeTargets.Method, AllowMultiple = true)]
public sealed class SampleAttribute(KQ_API call) : Attribute
{
    /// <summary>Marks the sample of a call that a feature has added.</summary>
    public SampleAttribute(string name)
        : this(CallTable.Find(name)!.Value) { }

    public KQ_API Call => call;

    /// <summary>True if the game treats the call as one that changes data, but the service always refuses it.</summary>
    public bool ChangesNothing { get; set; }

    /// <summary>
    /// True if the call is only open at certain hours. It is then tested in a separate world, whose clock the sample
    /// may move.
    /// </summary>
    public bool MovesClock { get; set; }

    /// <summary>
    /// Names of the parameters that may refer to another player's data, such as the receiver of a gift, or that the
    /// service ignores.
    /// </summary>
    public string[] MayBeForeign { get; set; } = [];
}

/// <summary>
/// A logged-in player with a veteran hero and three spare weapons, who can make a valid request for any call.
/// </summary>
public sealed class Caller
{
    public const int Level = 30;

    private static readonly Dictionary<KQ_API, (MethodInfo Method, SampleAttribute Mark)> Samples = (
        from type in typeof(Caller).Assembly.GetTypes()
        from method in type.GetMethods(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic)
        from mark in method.GetCustomAttributes<SampleAttribute>()
        select (method, mark)
    ).ToDictionary(found => found.mark.Call);

    private long updateNumber;

    internal Caller(LocalService service, string name)
    {
        Service = service;
        Player = new BarePlayer(service.Address, name).LogIn();

        // The same seeds make all callers equal except for their names and serials.
        service.RunInTransaction(() => Engine.LocalRandom.Seed(1));
        service.RunInTransaction(() => KQ_Util.RandomSeed(1));
        HeroSerial = service.RunInTransaction(() => Veterans.CreateHero(service, Account, Level).Serial);
        ChangeAccount(
            (hero, ledger) =>
            {
                var weapon = hero.Record.GetGearItem(KQ_EquipPart.weapon)!.a_vItemData!;
                for (int count = 0; count < 3; count++)
                {
                    var spare = Items.CreateItem(weapon, KQ_ItemGradeType.normal);
                    ledger.GrantItem(hero, spare);
                    Spares.Add(spare.a_lGUID);
                }
            }
        );
    }

    public LocalService Service { get; }

    public BarePlayer Player { get; }

    public long Account => Player.Account;

    public long HeroSerial { get; }

    public List<long> Spares { get; } = [];

    /// <summary>
    /// Returns the value of "DATA" with one row for each object, as in <c>new { v3 = caller.Account }</c>.
    /// </summary>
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
    public T ChangeAccount<T>(Func<Hero, Ledger, T> change) =>
        Service.RunInTransaction(() =>
        {
            var hero = Hero.FindById(Service, HeroSerial)!;
            var result = change(hero, new Ledger(Service, Account, "sample"));
            hero.Save();
            return result;
        });

    public void ChangeAccount(Action<Hero, Ledger> change) =>
        ChangeAccount(
            (hero, ledger) =>
            {
                change(hero, ledger);
                return true;
            }
        );

    /// <summary>Makes a call that another call depends on, in a separate update.</summary>
    public JsonNode Send(KQ_API call, object? values = null)
    {
        BeginUpdate();
        return SendAsIs(call, Complete(call, values));
    }

    /// <summary>Makes a call that a feature has added, in a separate update.</summary>
    public JsonNode Send(string name, object? values = null) => Send(CallTable.Find(name)!.Value, values);

    internal static SampleAttribute MarkOf(KQ_API call) =>
        Samples.GetValueOrDefault(call).Mark ?? new SampleAttribute(call);

    /// <summary>Returns the parameter values of a valid request.</summary>
    internal string[] CreateValidRequest(KQ_API call) =>
        Complete(
            call,
            Samples.GetValueOrDefault(call).Method?.Invoke(null, BindingFlags.DoNotWrapExceptions, null, [this], null)
        );

    /// <summary>Begins an update, which the calls that change an account belong to.</summary>
    /// <param name="isRepeat">True if the game repeats the last update, because one of its replies was lost.</param>
    internal void BeginUpdate(bool isRepeat = false)
    {
        if (!isRepeat)
            updateNumber++;
        Player.Call(KQ_API.kq_begin_update, 1, Player.Name, Account, updateNumber, 0);
    }

    internal JsonNode SendAsIs(KQ_API call, string[] values) =>
        Player.Call(call, [.. values.Select(Uri.EscapeDataString)]);

    private static Dictionary<string, string> MembersOf(object? values) =>
        values as Dictionary<string, string>
        ?? values
            ?.GetType()
            .GetProperties()
            .ToDictionary(member => member.Name, member => ToText(member.GetValue(values)))
        ?? [];

    private static string ToText(object? value) =>
        value is Enum choice ? choice.ToString("D") : FieldText.Format(value);

    /// <summary>Returns a value for each parameter of a call: the given one, or a guess.</summary>
    private string[] Complete(KQ_API call, object? values)
    {
        var given = MembersOf(values);
        Assert.Empty(given.Keys.Except(CallTable.ParametersOf(call)));
        return [.. CallTable.ParametersOf(call).Select(name => given.GetValueOrDefault(name) ?? ToText(Guess(name)))];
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
