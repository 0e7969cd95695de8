namespace Orvane.Engine;

/// <summary>
/// The language of the operating system. The numbers are sent to the service together with the push token, so they must
/// not change.
/// </summary>
public enum DeviceLanguage
{
    Chinese = 6,
    English = 10,
    French = 14,
    German = 15,
    Japanese = 22,
    Korean = 23,
    Spanish = 34,
    Unknown = 42,
}
