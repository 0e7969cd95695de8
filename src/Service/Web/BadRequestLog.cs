using Microsoft.Extensions.Logging;
using Microsoft.Extensions.Logging.Abstractions;
using HttpLevel = Microsoft.Extensions.Logging.LogLevel;

namespace Orvane.Service;

/// <summary>
/// Logs the requests that the HTTP server refuses by itself, for example because they are too long. Everything else
/// that the server logs is ignored.
/// </summary>
internal sealed class BadRequestLog(LocalService service) : ILoggerFactory, ILogger
{
    public ILogger CreateLogger(string categoryName) =>
        categoryName.EndsWith(".BadRequests", StringComparison.Ordinal) ? this : NullLogger.Instance;

    public bool IsEnabled(HttpLevel logLevel) => true;

    /// <summary>
    /// Logs only the status code of a refused request. The server's own message may contain parts of the request, and
    /// with them a secret token.
    /// </summary>
    public void Log<TState>(
        HttpLevel logLevel,
        EventId eventId,
        TState state,
        Exception? exception,
        Func<TState, Exception?, string> formatter
    )
    {
        if (exception is Microsoft.AspNetCore.Http.BadHttpRequestException badRequest)
        {
            service.Post(() =>
                Engine.Log.Warning($"A request is turned away with the status {badRequest.StatusCode}.")
            );
        }
    }

    public IDisposable? BeginScope<TState>(TState state)
        where TState : notnull => null;

    public void AddProvider(ILoggerProvider provider) { }

    public void Dispose() { }
}
