namespace Orvane.Peer;

/// <summary>
/// The result codes that mean the same in all web calls. For all others, a test defines an enum with their names.
/// </summary>
public static class ResultCode
{
    public const int Success = 0;

    /// <summary>The service has refused the call, and the call has no code for the reason.</summary>
    public const int Refused = -1;
}
