namespace Orvane.Game;

/// <summary>Which routine of the account sends a step.</summary>
public enum StepRoute
{
    /// <summary>Inside the update bracket.</summary>
    Update,

    /// <summary>By the load routine.</summary>
    Load,

    /// <summary>By the save chain.</summary>
    Save,

    /// <summary>By a routine of the step's own.</summary>
    Direct,
}

/// <summary>One web call of the account.</summary>
/// <param name="Handler">The operation of the account that reads the reply.</param>
/// <param name="Sent">The call's query values; null sends the feature's own.</param>
/// <param name="Bound">What the handler gets behind reply, error flag and error text.</param>
/// <param name="Changes">The service changes the account when it accepts this call, so an accepted one is never sent
/// again.</param>
/// <param name="BringsItem">
/// It always brings an item, or leads to some, so a full bag stops it. What has been earned already is never stopped:
/// the service mails what finds no room. A routine that knows what its call will bring asks for that many places
/// itself.
/// </param>
public sealed record StepRow(
    StepRoute Route,
    KQ_AccountCtrl.STEP Step,
    KQ_API Call,
    string Handler,
    StepValue[]? Sent,
    StepValue[] Bound,
    bool Changes,
    bool BringsItem = false
)
{
    public object?[] SentValues(KQ_AccountCtrl account, object?[] values) =>
        Sent == null ? values : Read(Sent, account, values);

    public object?[] BoundValues(KQ_AccountCtrl account, object?[] values) => Read(Bound, account, values);

    private static object?[] Read(StepValue[] vSources, KQ_AccountCtrl vAccount, object?[] vValues) =>
        Array.ConvertAll(vSources, vSource => vSource.Read(vAccount, vValues));
}

/// <summary>Where a value of a step comes from: the account, or a position in the values of the feature.</summary>
public sealed record StepValue(Func<KQ_AccountCtrl, object?[], object?> Read)
{
    public static readonly StepValue Shard = Own(vAccount => vAccount.a_strGameDB);
    public static readonly StepValue Serial = Own(vAccount => vAccount.a_lSerialNO);
    public static readonly StepValue DeviceId = Own(_ => Uri.EscapeDataString(Device.Current.Id));
    public static readonly StepValue AccountId = Own(vAccount => Uri.EscapeDataString(vAccount.a_strAccountID));
    public static readonly StepValue AccountType = Own(vAccount => (byte)vAccount.a_eAccountType);
    public static readonly StepValue Nickname = Own(vAccount => Uri.EscapeDataString(vAccount.a_strNickName));
    public static readonly StepValue Platform = Own(_ => KQ_AccountCtrl.a_btPlatformID);
    public static readonly StepValue IconMode = Own(vAccount => (byte)vAccount.a_eInventoryIconType);
    public static readonly StepValue Slot = Own(vAccount => vAccount.a_btSlotIndex);
    public static readonly StepValue Level = Own(vAccount => vAccount.GetCharacterDB()?.a_iLevel ?? 0);
    public static readonly StepValue CharacterSerial = Own(vAccount =>
        vAccount.GetCharDB(vAccount.a_btSlotIndex)?.a_lSerialNO ?? 0
    );
    public static readonly StepValue AskedGuild = Own(vAccount => vAccount.GuildHeroesAsked.GuildNo);
    public static readonly StepValue AfterGuildHeroes = Own(vAccount => vAccount.GuildHeroesAsked.Then);
    public static readonly StepValue Zero = Own(_ => 0);
    public static readonly StepValue Nothing = Own(_ => null);

    /// <summary>The login names a kind of device where every other call names the device itself.</summary>
    public static readonly StepValue LoginDevice = Own(_ => "android");

    public static implicit operator StepValue(int position) => new((_, vValues) => vValues[position]);

    /// <summary>A text of the feature, read as a decimal number.</summary>
    public static StepValue AsNumber(int position) => new((_, vValues) => int.Parse((string)vValues[position]!));

    private static StepValue Own(Func<KQ_AccountCtrl, object?> onRead) => new((vAccount, _) => onRead(vAccount));
}
