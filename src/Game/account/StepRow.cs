namespace Orvane.Game;

/// <summary>How the account sends the web call of a step.</summary>
public enum StepRoute
{
    /// <summary>As an update, which changes the account. See <see cref="KQ_AccountCtrl.APIUpdate"/>.</summary>
    Update,

    /// <summary>As a load. See <see cref="KQ_AccountCtrl.LoadFromAPI"/>.</summary>
    Load,

    /// <summary>As a part of saving the whole account. See <see cref="KQ_AccountCtrl.Save"/>.</summary>
    Save,

    /// <summary>By a method that only this step has.</summary>
    Direct,
}

/// <summary>A web call of the account.</summary>
/// <param name="Handler">The name of the method of the account that handles the reply.</param>
/// <param name="Sent">The values of the call. Null to send the values that the feature passes.</param>
/// <param name="Bound">The arguments of the handler after the reply, the error flag and the error text.</param>
/// <param name="ChangesAccount">
/// True if the service changes the account when it accepts this call. An accepted call is never sent again.
/// </param>
public sealed record StepRow(
    StepRoute Route,
    KQ_AccountCtrl.STEP Step,
    KQ_API Call,
    string Handler,
    StepValue[]? Sent,
    StepValue[] Bound,
    bool ChangesAccount
)
{
    /// <summary>Returns the values that are sent to the service.</summary>
    public object?[] SentValues(KQ_AccountCtrl account, object?[] values) =>
        Sent == null ? values : Read(Sent, account, values);

    /// <summary>Returns the values that the handler gets with the reply.</summary>
    public object?[] HandlerValues(KQ_AccountCtrl account, object?[] values) => Read(Bound, account, values);

    private static object?[] Read(StepValue[] vSources, KQ_AccountCtrl vAccount, object?[] vValues) =>
        Array.ConvertAll(vSources, vSource => vSource.Read(vAccount, vValues));
}

/// <summary>
/// Where a value of a web call comes from: from the account, or from the values that the feature passes. A number is
/// the index in those values.
/// </summary>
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

    /// <summary>The login sends the kind of device. All other calls send the id of the device.</summary>
    public static readonly StepValue LoginDevice = Own(_ => "android");

    public static implicit operator StepValue(int position) => new((_, vValues) => vValues[position]);

    /// <summary>A text that the feature passes, converted to a number.</summary>
    public static StepValue AsNumber(int position) => new((_, vValues) => int.Parse((string)vValues[position]!));

    private static StepValue Own(Func<KQ_AccountCtrl, object?> onRead) => new((vAccount, _) => onRead(vAccount));
}
